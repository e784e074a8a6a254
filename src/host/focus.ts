import type { Directive } from 'vue'

/**
 * Focuses an input as soon as it is shown, for pages that are opened to write a single text: `<SearchBox v-focus />`.
 * With `v-focus="false"` it does nothing.
 */
export const vFocus: Directive<HTMLElement, boolean | undefined> = {
  mounted(element, { value = true }) {
    const input = value && (element.matches('input, textarea') ? element : element.querySelector('input, textarea'))
    // The window is still moving in, and scrolling to the input would disturb that.
    if (input instanceof HTMLElement) input.focus({ preventScroll: true })
  },
}
