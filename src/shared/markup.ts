import type { Code } from './codes'

/*
 * Texts are stored as typed, but those from the desktop's rich-text editor contain its tags and entities. Users also
 * type text that looks like tags: "x < 5, y > 3", "<VCC>", "<b>急</b>". The functions below tell them apart, so that
 * each is shown as it was typed.
 */

/** Numeric codes are only used for typed text that would otherwise be taken for markup, such as "<p>" or "&amp;". */
const escaped = (typed: string) => typed.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`)
const unescaped = (stored: string) =>
  stored.replace(/&#(38|60|62);/g, (_, code: string) => String.fromCharCode(Number(code)))

const ENTITIES: Record<string, string> = { lt: '<', gt: '>', nbsp: ' ', amp: '&', quot: '"', '#39': "'" }
const decoded = (markup: string) =>
  markup.replace(/&(lt|gt|nbsp|amp|quot|#39);/gi, (_, name: string) => ENTITIES[name.toLowerCase()])

const TAGS = /<(?:!|(\/?)([a-z][\w:]*)(?=[\s/>]))([^<>]*)>/gi

interface Tag {
  start: number
  end: number
  name: string
  isEnd: boolean
  isMarkup: boolean
}

/** Finds the tags of elements that are closed, that have attributes, or that never need a closing tag. */
function tagsIn(text: string) {
  const open = new Map<string, Tag[]>()
  const tags = Array.from(text.matchAll(TAGS), ({ index, 0: whole, 1: slash, 2: name = '!', 3: rest }): Tag => {
    const tag = {
      start: index,
      end: index + whole.length,
      name: name.toLowerCase(),
      isEnd: !!slash,
      isMarkup: /^(!|br|hr)$/i.test(name) || /=\s*["']/.test(rest),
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

/** The elements that the editor writes around text. Formatting alone, such as "<b>急</b>", was typed by a user. */
const EDITOR_PARTS = /^(!|br|div|p|span|a|img|h[1-6]|ol|ul|li|table|pre)$/
/** The editor encodes every "&" and "<", so a text with a bare one was typed. */
const ENCODED = /^[^<&]*(&(lt|gt|nbsp|amp|quot|#39);[^<&]*)+$/i

/** Whether a text comes from the rich-text editor. */
const isMarkup = (text: string) => ENCODED.test(text) || tagsIn(text).some(({ name }) => EDITOR_PARTS.test(name))

/** Converts a markup part by part. `ofTag` gets each tag and the one that follows. */
function converted(
  markup: string,
  ofTag: (tag: Tag, next?: Tag) => string,
  ofText: (text: string) => string = (text) => text,
) {
  const tags = tagsIn(markup)
  const parts = tags.map((tag, i) => ofText(markup.slice(tags[i - 1]?.end ?? 0, tag.start)) + ofTag(tag, tags[i + 1]))
  return parts.join('') + ofText(markup.slice(tags.at(-1)?.end ?? 0))
}

const BLOCK = /^(div|p|li|tr|h[1-6])$/

/** Converts a stored text to text with line breaks, for inputs and for display with `white-space: pre-wrap`. */
export function getText(stored?: Code) {
  const text = String(stored ?? '')
  if (!isMarkup(text)) return unescaped(text)
  const markup = decoded(text)
  const plain = converted(markup, (tag, next) => {
    const isBeside = next?.start === tag.end
    // The editor writes an empty line as a block that contains only a `br`.
    if (tag.name === 'br') return isBeside && next.isEnd && BLOCK.test(next.name) ? '' : '\n'
    if (!BLOCK.test(tag.name)) return ''
    if (!tag.isEnd) return tag.start ? '\n' : ''
    return !isBeside && /^(div|p)$/.test(tag.name) && /\S/.test(markup[tag.end] ?? '') ? '\n' : ''
  })
  return unescaped(plain)
}

/** Returns a typed text as it is stored where markup is possible: unchanged, unless `getText` would misread it. */
export const asStored = (typed: string) => (getText(typed) === typed ? typed : escaped(typed))

/** Styles and comments that office programs add to pasted text. */
const PASTED = /<style[^<>]*>(?:[^<]|<!)*<\/style>|<!--\[if [^<>]*>(?:[^<]|<(?!!))*<!\[endif\]-->/gi

/** Converts a stored text to a single line for table cells. Encoded tags stay text there. */
export function getLine(stored: string) {
  if (!/[<&\s]/.test(stored)) return stored
  const text = stored.replace(PASTED, '')
  const line = isMarkup(text) ? decoded(converted(text, ({ name }) => (name === 'br' ? ' ' : ''))) : text
  return unescaped(line).replace(/\s+/g, ' ')
}

/** Encodes the signs between tags. Browsers drop a typed "<VCC", because they take it for a tag. */
export const withEncodedText = (markup: string) =>
  converted(
    markup,
    ({ start, end }) => markup.slice(start, end),
    (text) => text.replace(/<|&(?!#?\w+;)/g, (sign) => `&#${sign.charCodeAt(0)};`),
  )

/** Converts the `<br>`s of an otherwise plain text, such as a task's title, to line breaks. */
export const withBreaks = (stored?: Code) => String(stored ?? '').replace(/<br\s*\/?>/gi, '\n')
