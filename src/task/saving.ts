import { computed, shallowRef, watch } from 'vue'
import { changesOf } from '@/business/detail/edits'
import type { useForm } from '@/business/form/useForm'
import type { Field } from '@/fields/field'
import { isAttached, parseError } from '@/fields/kinds'
import { optionText } from '@/fields/options'
import { reloadPages } from '@/kit/changes'
import { once } from '@/kit/once'
import type { Page } from '@/kit/page'
import { http, mayHaveSucceeded, succeeded } from '@/kit/http'
import type { BizAttachment } from '@/shared/attachments'
import { formatTime } from '@/shared/dates'
import type { TaskDetail, TaskParam } from './taskDetail'
import { movedDate } from './taskDates'

/** The server expects new pictures of tasks without their size. */
const asPicture = (item: BizAttachment) => (item.id ? item : { ...item, fileSize: '' })

const DATES: Record<string, 'start' | 'end' | undefined> = { startDate: 'start', endDate: 'end' }

const TITLE = 'taskContent'

/** What fields say that differ from the server's data and are not being sent. */
const UNSAVED = '尚未保存'
const NO_REPLY = '没有收到回复'

/**
 * Saves each field of a task as soon as it is complete, because the page has no save button. Fields do not wait for each
 * other, only for their own earlier value. Those that are restored or have failed show the reason in `errors`; as long
 * as there is one, the page offers `saveRest`.
 */
export function useSaving(page: Page<TaskParam>, form: ReturnType<typeof useForm<TaskDetail>>) {
  const { id, projectId } = page.pageParam
  /** The fields that the user has completed, but that are not stored yet. */
  const due = new Map<string, Field>()
  /** Why fields are not saved, by field key. Outdated ones are ignored. */
  const reasons = shallowRef<Record<string, string>>({})
  const explain = ({ key }: Field, reason: string) => {
    reasons.value = { ...reasons.value, [key]: reason }
  }
  const errors = computed(() =>
    Object.fromEntries(
      form.changedFields().flatMap(({ key }) => (reasons.value[key] ? [[key, reasons.value[key]]] : [])),
    ),
  )
  watch(form.loaded.data, () => form.changedFields().forEach((field) => explain(field, UNSAVED)), { once: true })
  /** Messages that replace the server's after a save, for example why a date was adjusted. */
  const notes = new Map<string, string>()
  /** The last save of each group, see `groupOf`. */
  const last = new Map<string, Promise<void>>()
  let running = 0
  /** The fields whose last change has got no reply yet. The draft keeps them if the user leaves. */
  const unanswered = new Set<string>()

  function send({ key, kind, options, raw }: Field, body: Record<string, unknown>) {
    if (DATES[key])
      return http.json('Api/workflow/link/node/changeTaskNodeWithAdventure', {
        id: form.loaded.data.value!.node.id,
        [key]: `${body[key]}:00`,
      })
    const edit = (change: object) => http.json('Api/projectTask/edit', { id, projectId, ...change })
    if (kind === 'images')
      return edit({ bizAttachmentVoList: (body.bizAttachmentVoList as BizAttachment[]).map(asPicture) })
    // The server stores the text of the firm's own options.
    return edit(raw && kind === 'option' ? { [key]: optionText(body[key], options) } : body)
  }

  /** Sends the changes of a field. Returns whether they are stored. */
  async function save(field: Field) {
    const { key } = field
    // Files are removed by the server's id, and one that has arrived without a reply would be stored twice.
    if (isAttached(field.kind)) await form.loaded.load()
    for (const { body, apply } of changesOf([field], form.saved.value, form.values.value)) {
      form.noteAttempt()
      unanswered.add(key)
      page.unanswered.value = true
      const outcome = await send(field, body)
      if (!mayHaveSucceeded(outcome)) unanswered.delete(key)
      page.unanswered.value = unanswered.size > 0
      const { ret, err } = outcome
      if (!succeeded(ret)) {
        const msg = ret?.msg || err?.msg || '保存失败'
        explain(field, unanswered.has(key) ? NO_REPLY : msg)
        page.toast(msg)
        return false
      }
      form.saved.value = apply(form.saved.value)
      page.toast(notes.get(key) || ret!.msg || '')
      page.sendEvent('taskUpdateEvent', { taskId: id, key, value: form.saved.value[key] })
    }
    explain(field, '')
    return true
  }

  /**
   * The server refuses an end before its start. So the dates are sent one after the other, first the one that makes room,
   * and a refused one again after the other has changed.
   */
  const groupOf = ({ key }: Field) => (DATES[key] ? 'dates' : key)
  function dueIn(group: string) {
    const [start, end] = [form.values.value.startDate, form.saved.value.endDate].map(String)
    const first = start > end ? 'endDate' : 'startDate'
    return [...due.values()]
      .filter((field) => groupOf(field) === group)
      .sort((a, b) => Number(b.key === first) - Number(a.key === first))
  }

  async function saveGroup(group: string) {
    const fields = dueIn(group)
    if (fields.some(form.hasConflict) && !(await form.mergeOtherChanges()))
      return fields.forEach((field) => {
        due.delete(field.key)
        explain(field, UNSAVED)
      })
    const before = form.saved.value
    running++
    for (const field of fields) {
      // What is not sent any more is restored when the task opens again.
      if (!page.isOpen()) break
      // Deleted before the request, because the user may change the field again during it.
      due.delete(field.key)
      if (!(await save(field))) due.set(field.key, field)
    }
    running--
    if (form.saved.value === before || running) return
    if (page.isOpen()) form.loaded.load()
    else reloadPages()
  }

  function saveNext(group: string) {
    const saved = (last.get(group) ?? Promise.resolve()).then(() => saveGroup(group))
    last.set(group, saved)
    return saved
  }
  const saveAll = () => Promise.all([...new Set(form.fields.value.map(groupOf))].map(saveNext))

  /** Prepares a field to be saved. Returns false if it is not complete. */
  function complete(field: Field) {
    const value = form.values.value[field.key]
    if (field.key === TITLE && !String(value).trim()) {
      form.set(field, form.saved.value[TITLE])
      page.toast('请输入任务标题')
      return false
    }
    if (parseError(field, value)) return false
    due.set(field.key, field)
    return true
  }

  return {
    errors,
    /** Saves a field when the user has finished editing it. */
    settle: (field: Field) => complete(field) && saveNext(groupOf(field)),
    /** Waits for running saves, and tries failed ones again. */
    saveAll,
    /** Saves what has been restored or has failed, after merging the changes of other users. */
    saveRest: once(async () => {
      if (!(await form.mergeOtherChanges())) return
      form.changedFields().forEach(complete)
      await page.busy(saveAll())
    }),
    /** Sets a planned date, moved to working hours. A date that is not allowed changes nothing. */
    setDate(field: Field, picked: unknown) {
      const { node } = form.loaded.data.value!
      const previewStartDate = String(form.values.value.startDate ?? '')
      const { time, message } = movedDate(DATES[field.key]!, `${picked}:00`, { ...node, previewStartDate })
      if (!time) return page.toast(message)
      notes.set(field.key, message)
      form.set(field, formatTime(time))
    },
  }
}
