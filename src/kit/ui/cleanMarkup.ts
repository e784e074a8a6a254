/*
 * Reduces markup to text with simple formatting. `cleanMarkup` passes its input through
 * `withEncodedText` before DOMPurify applies the list of allowed tags, and a hook then completes
 * the links that remain.
 */
import DOMPurify from 'dompurify'
import { withEncodedText } from '@/shared/markup'

const allowed = {
  ALLOWED_TAGS: [
    'p',
    'div',
    'span',
    'br',
    'hr',
    'h1',
    'h2',
    'h3',
    'h4',
    'ul',
    'ol',
    'li',
    'blockquote',
    'pre',
    'code',
    'b',
    'strong',
    'i',
    'em',
    'u',
    's',
    'sub',
    'sup',
    'a',
  ],
  ALLOWED_ATTR: ['href'],
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
  ALLOWED_URI_REGEXP: /^(https?|mailto|tel):/i,
}

// Open links outside the app.
DOMPurify.addHook('afterSanitizeAttributes', (element) => {
  // The hook runs after the attributes have been filtered, so `target` and `rel` survive although
  // only `href` is allowed.
  if (element.tagName === 'A') Object.assign(element, { target: '_blank', rel: 'noopener noreferrer' })
})

/** Removes everything from markup except text and its formatting. */
export const cleanMarkup = (markup = '') => DOMPurify.sanitize(withEncodedText(markup), allowed)
