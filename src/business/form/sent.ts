import { shallowRef, type Ref } from 'vue'
import { broadcaster } from '@/host/broadcaster'
import { isStoredAs, type Attempt } from '@/fields/attempts'
import type { Field, Values } from '@/fields/field'

/** Tells the forms of a record what one of them sends: the record can be open in several windows. */
const { listen: onSent, send: tellForms } = broadcaster<{ draft?: string; values: Values }>()

/** Keeps what this user sends of a form. Forms with the same `draft` belong to the same record. */
export function useSent({ saved, values }: { saved: Ref<Values>; values: Ref<Values> }, draft?: string) {
  /** The requests since the last known state, as far as they may have been stored. */
  const attempts = shallowRef<Attempt[]>([])
  /** What was sent from any window with the record, answered or not. */
  const sentValues: Values[] = []
  onSent((sent) => draft !== undefined && sent.draft === draft && sentValues.push(sent.values))

  return {
    attempts,
    /**
     * Notes what is about to be sent, by default everything. Returns a function to call if the server has answered, for
     * forms that stay open.
     */
    noteAttempt(sent = values.value) {
      const attempt = { base: saved.value, values: sent }
      attempts.value = [...attempts.value.filter((earlier) => earlier.values !== attempt.values), attempt]
      tellForms({ draft, values: sent })
      return () => {
        attempts.value = attempts.value.filter((each) => each !== attempt)
      }
    },
    /** Whether a stored value may come from this user. */
    isOwnValue: (field: Field, stored: unknown) =>
      sentValues.some((values) => isStoredAs(field, values[field.key], stored)),
  }
}
