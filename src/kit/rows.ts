import { onErrorCaptured, type FunctionalComponent } from 'vue'

/**
 * Keeps a list standing when one of its rows fails to render: the error is reported and the row left out. Call it in the
 * setup of the component that draws the rows. Each row has to be a component; `RowContent` turns any content into one.
 */
export const isolateRows = () =>
  onErrorCaptured((error) => {
    reportError(error)
    return false
  })

export const RowContent: FunctionalComponent = (_, { slots }) => slots.default?.()

/**
 * Maps records to the rows of a list. A record that cannot be read is reported and left out, and so is one for which `rowOf`
 * returns `undefined`.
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
