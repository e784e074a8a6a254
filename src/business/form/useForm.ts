import { computed, nextTick, ref, shallowRef, watch } from 'vue'
import type { Field, Values } from '@/fields/field'
import { firstTrouble, placedFields } from '@/fields/kinds'
import { merged } from '@/fields/merged'
import { isSameValue, showFirstWrong, withValue } from '@/fields/values'
import { once } from '@/kit/once'
import type { Page } from '@/kit/page'
import { useLoaded } from '../loaded'
import { useDraft } from './draft'

/** What a form begins with. */
export interface FormStart {
  fields: Field[]
  values?: Values
}

/** It is read again while people write: what they have changed and not saved yet stays then. */
interface Live {
  isLive?: true
}

const FIRST_SCREEN = 16
const PER_FRAME = 8

type Asking = (field: Field, trouble: string) => string

/**
 * The state of a form: what it asks for, what has been answered, what is wrong. `load` finds out the fields and the first
 * values; `<FormSheet :form />` shows the wait for it and the fields. Where more stands among them, `LoadedPage` takes
 * `form.loaded` and `FormFields` `form.shown`.
 *
 * `ask` puts into words what a field lacks, for the toast; each field says it by itself too. With a name of its own, `draft`,
 * what is half written survives a reload of the page.
 */
export function useForm<S extends FormStart & Live>(
  page: Page,
  load: () => Promise<S | undefined>,
  ask: Asking = (_, trouble) => trouble,
  draft?: string,
) {
  const values = shallowRef<Values>({})
  /** What the form began with, or what has been saved since. */
  const saved = shallowRef<Values>({})
  const checked = ref(false)
  /** Why the server has refused fields, by their keys. */
  const troubles = shallowRef<Record<string, string>>({})

  const loaded = useLoaded(async () => {
    const start = await load()
    if (start) (start.isLive ? renew : begin)(start.values ?? {}, start.fields)
    const isRenewed = start?.isLive && loaded.data.value
    const written = start && !isRenewed && kept?.()
    if (written) {
      values.value = { ...values.value, ...written }
      page.toast('已恢复上次未提交的内容')
    }
    return start
  })
  const fields = computed<Field[]>(() => loaded.data.value?.fields ?? [])
  const isChanged = computed(() =>
    Object.keys({ ...saved.value, ...values.value }).some(
      (key) => values.value[key] !== saved.value[key] && !isSameValue(values.value[key], saved.value[key]),
    ),
  )

  /** A long form is drawn from the top. What is out of sight follows frame by frame: a tap in between is answered. */
  const drawn = ref(FIRST_SCREEN)
  watch(loaded.data, function drawOn() {
    if (drawn.value < fields.value.length)
      requestAnimationFrame(() => {
        drawn.value += PER_FRAME
        drawOn()
      })
  })

  const kept = draft === undefined ? undefined : useDraft(page, draft, values, isChanged)

  function renew(given: Values, asked: Field[]) {
    values.value = merged(asked, saved.value, given, values.value)
    saved.value = given
  }

  function begin(given: Values) {
    values.value = saved.value = given
    checked.value = false
    troubles.value = {}
  }

  function set(field: Field, value: unknown) {
    values.value = withValue(
      values.value,
      placedFields(fields.value, values.value).map((placed) => placed.field),
      field,
      value,
    )
    if (troubles.value[field.key]) troubles.value = { ...troubles.value, [field.key]: '' }
  }

  /** Marks fields as refused and brings the first into sight. */
  async function refuse(refused: Record<string, string>) {
    troubles.value = refused
    await nextTick()
    showFirstWrong(page.element)
  }

  /** Whether all that is required is there and can be read; if not, the person is told and led to it. `counts` may leave fields out. */
  async function check(counts?: (field: Field) => boolean) {
    checked.value = true
    drawn.value = Infinity
    const found = firstTrouble(fields.value, values.value, counts)
    if (!found) return true
    page.toast(found.isMissing ? ask(found.field, found.trouble) : `${found.field.label}：${found.trouble}`)
    await nextTick()
    showFirstWrong(page.element)
    return false
  }

  return {
    loaded,
    fields,
    values,
    saved,
    isChanged,
    begin,
    set,
    check,
    refuse,
    shown: computed(() => ({
      fields: fields.value.slice(0, drawn.value),
      values: values.value,
      checked: checked.value,
      troubles: troubles.value,
    })),

    /** A save: one at a time from the tap to its end, and only of a form that is complete. What fails leaves all as it was. */
    saving: (work: () => Promise<unknown>) =>
      once(async () => {
        // What is being written is complete when the field is left.
        page.blurInput()
        if (!loaded.data.value) return page.toast('请稍候再试')
        if (await check()) await work()
      }),
  }
}
