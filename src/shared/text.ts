import type { Code } from './codes'

/*
 * Most texts are plain: whatever users type comes back as it was typed. Some fields may also hold markup of the desktop's
 * rich-text editor, and users type what looks like tags: "x < 5, y > 3", "<VCC>", "测试点<A>". An editor closes every element
 * that it opens, so a tag without its counterpart is text.
 */

const ENTITIES: Record<string, string> = { lt: '<', gt: '>', nbsp: ' ', amp: '&', quot: '"', '#39': "'" }
const decoded = (markup: string) =>
  markup.replace(/&(lt|gt|nbsp|amp|quot);/gi, (_, name: string) => ENTITIES[name.toLowerCase()])

/** Written in place of the characters that would make markup of a typed text. */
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

/** Finds the tags of an editor: elements that are closed, that have attributes, or that stand alone by their nature. */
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

/** Replaces the tags of an editor. `written` gets each of them with the one that follows. */
function withoutTags(text: string, written: (tag: Tag, next?: Tag) => string = () => '') {
  const tags = tagsIn(text)
  const parts = tags.map((tag, i) => text.slice(tags[i - 1]?.end ?? 0, tag.start) + written(tag, tags[i + 1]))
  return parts.join('') + text.slice(tags.at(-1)?.end ?? 0)
}

/** Markup of a rich-text editor as text, for fields of one line. */
export const stripMarkup = (markup?: Code) => unescaped(withoutTags(decoded(String(markup ?? ''))))

const BLOCK = /^(div|p|li|tr|h[1-6])$/

/** Markup of a rich-text editor as text with its lines, to be shown with `white-space: pre-wrap`. */
export function getText(markup?: Code) {
  const text = decoded(String(markup ?? ''))
  return unescaped(
    withoutTags(text, (tag, next) => {
      const isBeside = next?.start === tag.end
      // An empty line is a block that holds nothing but a `br`.
      if (tag.name === 'br') return isBeside && next.isEnd && BLOCK.test(next.name) ? '' : '\n'
      if (!BLOCK.test(tag.name)) return ''
      if (!tag.isEnd) return tag.start ? '\n' : ''
      return !isBeside && /^(div|p)$/.test(tag.name) && /\S/.test(text[tag.end] ?? '') ? '\n' : ''
    }),
  )
}

/** A typed text for a field that may hold markup: as it is, unless `getText` would take some of it for markup. */
export const asMarkup = (typed: string) => (getText(typed) === typed ? typed : escaped(typed))

/** A plain text in which `<br>` marks the line breaks, such as the title of a task. */
export const withBreaks = (stored?: Code) => String(stored ?? '').replace(/<br\s*\/?>/gi, '\n')

/** What office programs leave in pasted text: no part of what was written. */
const PASTED = /<style[^<>]*>(?:[^<]|<!)*<\/style>|<!--\[if [^<>]*>(?:[^<]|<(?!!))*<!\[endif\]-->/gi

/** An editor puts its text into these. Formatting alone, as in "<b>急</b>", has been typed. */
const EDITOR_PARTS = /^(!|br|div|p|span|a|img|h[1-6]|ol|ul|li|table|pre)$/

/** Markup as one line, for the cells of a table. Tags that users typed themselves, also stored as "&lt;b&gt;", are text. */
export function getLine(markup: string) {
  if (!/[<&\s]/.test(markup)) return markup
  const written = markup.replace(PASTED, '')
  const isMarkup = tagsIn(written).some(({ name }) => EDITOR_PARTS.test(name))
  const text = isMarkup ? withoutTags(written, ({ name }) => (name === 'br' ? ' ' : '')) : written
  return unescaped(
    text.replace(/(\s|&nbsp;)+/g, ' ').replace(/&(lt|gt|amp|quot|#39);/g, (_, name: string) => ENTITIES[name]),
  )
}

/** Stands where the person may not read: it is shown as it is, never opened and never sent back. */
export const MASK = '******'

/** Returns a copy of what is to be posted, without whatever is masked. */
export const withoutMasked = <T extends object>(body: T): T =>
  JSON.parse(JSON.stringify(body), (_, value) => (value === MASK ? undefined : value))

/** Nothing has been entered or chosen. Zero is a value, and so are blanks. */
export const isBlank = (value: unknown) =>
  value == null || value === '' || value === 'undefined' || value === false || (Array.isArray(value) && !value.length)
export const isNotBlank = (value: unknown) => !isBlank(value)

/** Whether a text holds what somebody searches for. Blanks around it and the case of letters do not matter. */
export const matchesSearch = (searched: unknown, text: unknown) =>
  String(text ?? '')
    .toLowerCase()
    .includes(
      String(searched ?? '')
        .trim()
        .toLowerCase(),
    )

/** A mobile number of the mainland. */
export const checkPhone = (text: string) => /^1[3-9]\d{9}$/.test(text)

const withoutSeparators = (text: string) => text.replace(/[\s()-]/g, '')
/** Whether a text can be a phone number, of whichever country and written in whichever way. */
export const isPhone = (text: string) => /^\+?\d{7,15}$/.test(withoutSeparators(text))
/** Whether a number is one to call, with its area code, and no amount: firms keep both in fields for numbers. */
export const isWholePhone = (text: string) => /^(1\d{10}|0\d{9,11}|[48]00\d{7})$/.test(withoutSeparators(text))

const digits = (typed: string) => typed.normalize('NFKC').replace(/\D/g, '')

/** What a field for a mobile number keeps of what is typed or pasted: "+86 138-1234-5678" gives "13812345678". */
export function phoneDigits(typed: string) {
  const number = digits(typed)
    .replace(/^(00)?86(?=1\d{10})/, '')
    .replace(/^0+/, '')
  // The country's code is no part of the number, but known as such only when the whole number is there.
  return number.slice(0, number.startsWith('86') ? 13 : 11)
}

/** What a field for an SMS code keeps; its zeros count. */
export const codeDigits = (typed: string) => digits(typed).slice(0, 6)

/** Whether the text holds a symbol that names may not have. The brackets of "…（中国）有限公司" belong to the name. */
export const noSymbol = (value: unknown) =>
  /[!-/:-<>-@[\]-`{-~·—‘“”、。《》【】！，：；？～￥]/.test(String(value ?? ''))

/** One line of the summary that lists show of an approval. */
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

/** The summary lines from the text that is stored with an approval. */
export function getApprovalShowField(stored?: string): ApprovalShowField[] {
  return parsedList<StoredShowField>(stored).map((field) => ({
    aprv_show_label: `${field?.label || field?.fieldName || ''}:`,
    aprv_show_value: String([field?.value, field?.valueKey].find((value) => value != null && value !== '') ?? ''),
  }))
}

/** A list that is stored as a text. What is no such text gives an empty list. */
export function parsedList<T>(json?: string): (T | null)[] {
  try {
    const list: unknown = JSON.parse(json || '[]')
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}
