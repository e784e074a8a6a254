import { computed, nextTick, ref, shallowRef, watch } from 'vue'
import { LEAVING } from '@/host/unsavedInput'
import { withSent } from '@/fields/attempts'
import { flatFields, type Field, type Values } from '@/fields/field'
import { firstError, isSameValue, type FieldFilter } from '@/fields/kinds'
import { mergeForms } from '@/fields/mergeForms'
import { activeFields, withStored } from '@/fields/fieldStates'
import { scrollToFirstError } from '@/fields/scrolling'
import { withValue } from '@/fields/values'
import { reloadPages } from '@/kit/changes'
import { once } from '@/kit/once'
import type { Page } from '@/kit/page'
import { useLoaded } from '../loaded'
import { useDraft } from './draft'
import { lineOf, mayReplace, mayRestore, tellLost } from './questions'
import { useSent } from './sent'

/** The initial state of a form. */
export interface FormStart {
  fields: Field[]
  values?: Values
}

interface Origin {
  /** The values are those of a stored record. They stay valid if the type of a field has changed since. */
  isStored?: true
  /** The form creates something, so there is no stored record to load again. */
  isNew?: boolean
}

const FIRST_SCREEN = 16
const PER_FRAME = 8

type Asking = (field: Field, error: string) => string

/**
 * The state of a form: its fields, values and errors. `load` returns the fields and initial values; a reload merges the
 * user's changes into the new ones. `<FormSheet :form />` shows the loading state and the fields. If there is other
 * content between them, use `LoadedPage` with `form.loaded` and `FormFields` with `form.shown`.
 *
 * `draft` is the key under which unsaved input is stored; every form that saves something needs one. `ask` returns the
 * toast for a missing or invalid field; the field shows its own error, too.
 */
export function useForm<S extends FormStart & Origin>(
  page: Page,
  load: () => Promise<S | undefined>,
  draft?: string,
  ask: Asking = (_, error) => error,
) {
  const values = shallowRef<Values>({})
  /** The initial values, or those saved last. */
  const saved = shallowRef<Values>({})
  const { attempts, noteAttempt, isOwnValue } = useSent({ saved, values }, draft)
  const checked = ref(false)
  /** Errors from the server, by field key. */
  const errors = shallowRef<Record<string, string>>({})

  /** Values that other users have saved in fields that this user has changed, too, by field key. */
  const conflicts = new Map<string, string>()
  /** Pending while the user is shown which of their input could not be kept. */
  let notice: Promise<void> | undefined

  const loaded: ReturnType<typeof useLoaded<S>> = useLoaded(load, {
    accept: ({ fields, values: given = {}, isNew }) =>
      loaded.data.value ? merge(fields, given, saved.value, values.value) : start(fields, given, isNew),
    holdsInput: () => isChanged.value,
    isFinal: ({ isNew }) => !!isNew,
  })
  const fields = computed<Field[]>(() => {
    const { fields: given = [], isStored } = loaded.data.value ?? {}
    return isStored ? withStored(given, saved.value) : given
  })
  const changedFields = () =>
    flatFields(fields.value).filter((field) => !isSameValue(values.value[field.key], saved.value[field.key], field))
  /** After an attempt without a reply, even the initial values may be a change. */
  const isChanged = computed(() => {
    if (attempts.value.length && loaded.isGuess.value) return true
    const known = new Map(flatFields(fields.value).map((field) => [field.key, field]))
    return Object.keys({ ...saved.value, ...values.value }).some(
      (key) => !isSameValue(values.value[key], saved.value[key], known.get(key)),
    )
  })

  page.trackUnsavedInput(() => isChanged.value, {
    // Forms without a draft save nothing.
    isLost: () => isChanged.value && draft !== undefined && !page.unanswered.value,
    question: {
      ...LEAVING,
      get msg() {
        return attempts.value.length ? '当前内容可能没有保存。' : LEAVING.msg
      },
    },
  })

  /**
   * Long forms render their first fields at once and the others frame by frame, so that taps are answered in between.
   */
  const drawn = ref(FIRST_SCREEN)
  watch(loaded.data, function drawOn() {
    if (drawn.value < fields.value.length)
      requestAnimationFrame(() => {
        drawn.value += PER_FRAME
        drawOn()
      })
  })

  /** What the user sends may also be what the form has proposed. */
  const isKept = computed(() => isChanged.value || (!!page.unanswered.value && !!loaded.data.value?.isNew))
  const kept = draft === undefined ? undefined : useDraft(page, draft, { saved, values, attempts, isKept })

  /** Takes over the stored values but keeps this user's changes as far as they can still be saved. */
  function merge(current: Field[], theirs: Values, before: Values, mine: Values) {
    const lost: string[] = []
    const hadChanges = isChanged.value
    const own = withSent(current, attempts.value, { before, theirs, mine })
    values.value = mergeForms(current, own.before, theirs, own.mine, {
      conflict: (field, value) => isOwnValue(field, value) || conflicts.set(field.key, lineOf(field, value)),
      discarded: (field, value) => lost.push(lineOf(field, value)),
    })
    saved.value = theirs
    // Values that have been stored are no longer refused.
    errors.value = Object.fromEntries(changedFields().map(({ key }) => [key, errors.value[key] ?? '']))
    if (lost.length) notice = tellLost(page, lost)
    if (!hadChanges || isChanged.value || !attempts.value.length) return
    // An attempt whose reply was lost has succeeded.
    if (!lost.length) page.toast('填写的内容已保存')
    begin(theirs)
  }

  /** Fills in the form, with the input that was not saved last time. */
  function start(current: Field[], given: Values, isNew = false) {
    const draft = kept?.restored(given)
    begin(given)
    if (!draft) return
    attempts.value = draft.attempts ?? []
    merge(current, given, draft.before, draft.values)
    // Whether a change of an existing record is stored can be seen by now.
    page.unanswered.value = isNew && (draft.isUnanswered ?? false)
    if (page.unanswered.value) offerToRestore(given)
    // Changes that have been saved in the meantime are no longer different.
    else if (isChanged.value) page.toast('已恢复上次未提交的内容')
  }

  async function offerToRestore(given: Values) {
    if (await mayRestore(page)) return
    page.unanswered.value = false
    begin(given)
  }

  /**
   * Reloads the record just before a save and merges this user's changes into it. Used for operations that expect every
   * field or whole lists. Returns `false` if the save must stop; the user has been notified.
   */
  async function mergeOtherChanges() {
    for (;;) {
      const shown = loaded.data.value
      notice = undefined
      await page.saving(loaded.load())
      await notice
      // The pages below still show the record.
      if (loaded.refusal.value) reloadPages()
      if (!loaded.data.value || loaded.data.value === shown || notice || !page.isOpen()) return false
      if (!conflicts.size) return true
      const lines = [...conflicts.values()]
      conflicts.clear()
      // The record may change again while the user reads the question, so it is loaded once more.
      if (!(await mayReplace(page, lines))) return false
    }
  }

  function begin(given: Values) {
    values.value = saved.value = given
    checked.value = false
    errors.value = {}
    conflicts.clear()
    attempts.value = []
  }

  function set(field: Field, value: unknown) {
    values.value = withValue(
      values.value,
      activeFields(fields.value, values.value).map(({ field }) => field),
      field,
      value,
    )
    if (errors.value[field.key]) errors.value = { ...errors.value, [field.key]: '' }
  }

  /** Marks fields as refused and scrolls to the first one. */
  async function refuse(refused: Record<string, string>) {
    errors.value = refused
    await nextTick()
    scrollToFirstError(page.element)
  }

  /**
   * Checks that all required fields are filled in and valid. If not, notifies the user and scrolls to the first error.
   * `counts` can exclude fields.
   */
  async function check(counts?: FieldFilter) {
    // Fields that have appeared since the last check show their errors from now on.
    checked.value = false
    drawn.value = Infinity
    await nextTick()
    checked.value = true
    const found = firstError(fields.value, values.value, counts)
    if (!found) return true
    page.toast(found.isMissing ? ask(found.field, found.error) : `${found.field.label}：${found.error}`)
    await nextTick()
    scrollToFirstError(page.element)
    return false
  }

  return {
    loaded,
    fields,
    values,
    saved,
    isChanged,
    changedFields,
    errors,
    begin,
    set,
    check,
    refuse,
    mergeOtherChanges,
    /** Whether another user has changed a field that this user has changed, too. */
    hasConflict: ({ key }: Field) => conflicts.has(key),
    /** For requests without `saving`, which does so by itself. */
    noteAttempt,
    shown: computed(() => ({
      fields: fields.value.slice(0, drawn.value),
      values: values.value,
      checked: checked.value,
      errors: errors.value,
    })),

    /**
     * Wraps a save: validates the form first, merges what others have changed in a stored record, and ignores further taps
     * while the save is running.
     */
    saving: <A extends unknown[]>(work: (...args: A) => Promise<unknown>) =>
      once(async (...args: A) => {
        // Fields are completed when they lose the focus.
        page.blurInput()
        if (!loaded.data.value) return page.toast('请稍候再试')
        if (!(await check())) return
        if (!loaded.data.value.isNew && !(await mergeOtherChanges())) return
        noteAttempt()
        await work(...args)
      }),
  }
}
