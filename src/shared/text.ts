import type { Code } from './codes'

/*
 * Most texts are plain and stored as typed. Some fields may also hold markup from the desktop's rich-text editor, while
 * users type text that looks like tags: "x < 5, y > 3", "<VCC>", "测试点<A>". The editor closes every element that it
 * opens, so a tag without its counterpart is text.
 */

const ENTITIES: Record<string, string> = { lt: '<', gt: '>', nbsp: ' ', amp: '&', quot: '"', '#39': "'" }
const decoded = (markup: string) =>
  markup.replace(/&(lt|gt|nbsp|amp|quot);/gi, (_, name: string) => ENTITIES[name.toLowerCase()])

/** Escapes the characters that would turn a typed text into markup. */
const escaped = (text: string) => text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`)
const unescaped = (text: string) => text.replace(/&#(38|60|62);/g, (_, code: string) => String.fromCharCode(+code))

const TAGS = new RegExp(
  '<(?:!|(/?)(a|b|blockquote|br|center|code|col|colgroup|div|em|font|h[1-6]|hr|i|img|li|o:p|ol|p|pre|s|small|span|strike' +
    '|strong|sub|sup|table|tbody|td|tfoot|th|thead|tr|u|ul)(?=[\\s/>]))([^<>]*)>',
  'gi',
)

interface Tag {
  start: number
  end: number
  name: string
  isEnd: boolean
  isMarkup: boolean
}

/**
 * Finds the tags of the rich-text editor: elements that are closed, that have attributes, or that never need a closing
 * tag.
 */
function tagsIn(text: string) {
  const open = new Map<string, Tag[]>()
  const tags = Array.from(text.matchAll(TAGS), ({ index, 0: whole, 1: slash, 2: name = '!', 3: rest }): Tag => {
    const tag = {
      start: index,
      end: index + whole.length,
      name: name.toLowerCase(),
      isEnd: !!slash,
      isMarkup: /^(!|br|hr)$/i.test(name) || rest.includes('='),
    }
    const started = open.get(tag.name) ?? []
    const counterpart = tag.isEnd && started.pop()
    if (counterpart) counterpart.isMarkup = tag.isMarkup = true
    else if (!tag.isEnd) started.push(tag)
    open.set(tag.name, started)
    return tag
  })
  return tags.filter(({ isMarkup }) => isMarkup)
}

/** Replaces the tags of the rich-text editor. `written` gets each tag and the one that follows. */
function withoutTags(text: string, written: (tag: Tag, next?: Tag) => string = () => '') {
  const tags = tagsIn(text)
  const parts = tags.map((tag, i) => text.slice(tags[i - 1]?.end ?? 0, tag.start) + written(tag, tags[i + 1]))
  return parts.join('') + text.slice(tags.at(-1)?.end ?? 0)
}

/** Converts markup to text, for single-line fields. */
export const stripMarkup = (markup?: Code) => unescaped(withoutTags(decoded(String(markup ?? ''))))

const BLOCK = /^(div|p|li|tr|h[1-6])$/

/** Converts markup to text with line breaks, for display with `white-space: pre-wrap`. */
export function getText(markup?: Code) {
  const text = decoded(String(markup ?? ''))
  return unescaped(
    withoutTags(text, (tag, next) => {
      const isBeside = next?.start === tag.end
      // The editor writes an empty line as a block that contains only a `br`.
      if (tag.name === 'br') return isBeside && next.isEnd && BLOCK.test(next.name) ? '' : '\n'
      if (!BLOCK.test(tag.name)) return ''
      if (!tag.isEnd) return tag.start ? '\n' : ''
      return !isBeside && /^(div|p)$/.test(tag.name) && /\S/.test(text[tag.end] ?? '') ? '\n' : ''
    }),
  )
}

/**
 * Converts a typed text for a field that may hold markup. Only texts that `getText` would misread as markup are
 * escaped.
 */
export const asMarkup = (typed: string) => (getText(typed) === typed ? typed : escaped(typed))

/** Converts the `<br>`s of an otherwise plain text, such as a task's title, to line breaks. */
export const withBreaks = (stored?: Code) => String(stored ?? '').replace(/<br\s*\/?>/gi, '\n')

/** Styles and comments that office programs add to pasted text. */
const PASTED = /<style[^<>]*>(?:[^<]|<!)*<\/style>|<!--\[if [^<>]*>(?:[^<]|<(?!!))*<!\[endif\]-->/gi

/** The elements that the editor writes around text. Formatting alone, such as "<b>急</b>", was typed by a user. */
const EDITOR_PARTS = /^(!|br|div|p|span|a|img|h[1-6]|ol|ul|li|table|pre)$/

/**
 * Converts markup to a single line for table cells. Tags that users have typed, including those stored as "&lt;b&gt;",
 * stay text.
 */
export function getLine(markup: string) {
  if (!/[<&\s]/.test(markup)) return markup
  const written = markup.replace(PASTED, '')
  const isMarkup = tagsIn(written).some(({ name }) => EDITOR_PARTS.test(name))
  const text = isMarkup ? withoutTags(written, ({ name }) => (name === 'br' ? ' ' : '')) : written
  return unescaped(
    text.replace(/(\s|&nbsp;)+/g, ' ').replace(/&(lt|gt|amp|quot|#39);/g, (_, name: string) => ENTITIES[name]),
  )
}

/** Replaces values that the user may not read. It is shown as it is, never opened and never sent. */
export const MASK = '******'

/** Returns a copy of a request body without masked values. */
export const withoutMasked = <T extends object>(body: T): T =>
  JSON.parse(JSON.stringify(body), (_, value) => (value === MASK ? undefined : value))

/** Whether a value is empty. Zero is a value, and so are blanks. */
export const isBlank = (value: unknown) =>
  value == null || value === '' || value === 'undefined' || value === false || (Array.isArray(value) && !value.length)
export const isNotBlank = (value: unknown) => !isBlank(value)

/** Whether a text contains the searched text, ignoring case and surrounding blanks. */
export const matchesSearch = (searched: unknown, text: unknown) =>
  String(text ?? '')
    .toLowerCase()
    .includes(
      String(searched ?? '')
        .trim()
        .toLowerCase(),
    )

/** Whether a text is a mobile number of mainland China. */
export const checkPhone = (text: string) => /^1[3-9]\d{9}$/.test(text)

const withoutSeparators = (text: string) => text.replace(/[\s()-]/g, '')
/** Whether a text may be a phone number of any country, in any notation. */
export const isPhone = (text: string) => /^\+?\d{7,15}$/.test(withoutSeparators(text))
/** Whether a number is a complete phone number rather than an amount: firms store both in number fields. */
export const isWholePhone = (text: string) => /^(1\d{10}|0\d{9,11}|[48]00\d{7})$/.test(withoutSeparators(text))

const digits = (typed: string) => typed.normalize('NFKC').replace(/\D/g, '')

/** Returns the digits that a field for mobile numbers keeps: "+86 138-1234-5678" becomes "13812345678". */
export function phoneDigits(typed: string) {
  const number = digits(typed)
    .replace(/^(00)?86(?=1\d{10})/, '')
    .replace(/^0+/, '')
  // A country code can only be recognised once the number is complete.
  return number.slice(0, number.startsWith('86') ? 13 : 11)
}

/** Returns the digits that a field for SMS codes keeps, with leading zeros. */
export const codeDigits = (typed: string) => digits(typed).slice(0, 6)

/** Whether a text contains symbols that are not allowed in names. The brackets of "…（中国）有限公司" are allowed. */
export const noSymbol = (value: unknown) =>
  /[!-/:-<>-@[\]-`{-~·—‘“”、。《》【】！，：；？～￥]/.test(String(value ?? ''))

/** A line of the summary that lists show for an approval. */
export interface ApprovalShowField {
  aprv_show_label: string
  aprv_show_value: string
}

interface StoredShowField {
  label?: string
  fieldName?: string
  value?: unknown
  valueKey?: unknown
}

/** Parses the summary that is stored with an approval. */
export function getApprovalShowField(stored?: string): ApprovalShowField[] {
  return parsedList<StoredShowField>(stored).map((field) => ({
    aprv_show_label: `${field?.label || field?.fieldName || ''}:`,
    aprv_show_value: String([field?.value, field?.valueKey].find((value) => value != null && value !== '') ?? ''),
  }))
}

/** Parses a list that is stored as JSON. Any other text results in an empty list. */
export function parsedList<T>(json?: string): (T | null)[] {
  try {
    const list: unknown = JSON.parse(json || '[]')
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}
