/** Scrolls to the first field with an error. */
export const scrollToFirstError = (form?: HTMLElement) =>
  form
    ?.querySelector('.form-field.invalid, .rows-field > [role=alert]')
    ?.scrollIntoView({ block: 'center', behavior: 'smooth' })
