import { h, type FunctionalComponent } from 'vue'

/** A text in which an e-mail address that is too long for its line breaks before its "@", not within a word. */
const BreakableText: FunctionalComponent<{ text?: string }> = ({ text = '' }) =>
  String(text)
    .split(/(?=@)/)
    .flatMap((part, i) => (i ? [h('wbr'), part] : part))
BreakableText.props = ['text']

export default BreakableText
