/** A code or an id: servers send both forms. */
export type Code = string | number

/** 1 and "1" are one code. */
export const same = (a: unknown, b: unknown) => a != null && b != null && String(a) === String(b)
