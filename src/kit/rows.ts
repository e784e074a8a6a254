import { onErrorCaptured, type FunctionalComponent } from 'vue'

/**
 * Keeps a list visible when one of its rows fails to render: reports the error and omits the row. Call it in the setup
 * of the component that renders the rows. Each row must be a component; `RowContent` wraps any content in one.
 */
export const isolateRows = () =>
  onErrorCaptured((error) => {
    reportError(error)
    return false
  })

export const RowContent: FunctionalComponent = (_, { slots }) => slots.default?.()

/**
 * Maps records to the rows of a list. Omits records for which `rowOf` returns `undefined`, or throws an error, which is
 * reported.
 */
export function rowsFrom<T, R>(records: T[] | undefined, rowOf: (record: T, index: number) => R | undefined): R[] {
  return (records ?? []).flatMap((record, i) => {
    try {
      const row = rowOf(record, i)
      return row === undefined ? [] : [row]
    } catch (error) {
      reportError(error)
      return []
    }
  })
}
