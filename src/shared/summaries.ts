import { parsedList } from './lists'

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
