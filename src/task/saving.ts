import { computed, shallowRef, watch } from 'vue'
import { changesOf } from '@/business/detail/edits'
import type { useForm } from '@/business/form/useForm'
import type { Field } from '@/fields/field'
import { parseError } from '@/fields/kinds'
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
 * Saves each field of a task as soon as it is complete, one after the other, because the page has no save button. A
 * failed field shows the reason and is sent again with the next change; it does not hold up the others. Restored input
 * is only sent by `saveRest`, which a button offers as long as there are `errors`.
 */
export function useSaving(page: Page<TaskParam>, form: ReturnType<typeof useForm<TaskDetail>>) {
  const { id, projectId } = page.pageParam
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
  let last: Promise<unknown> = Promise.resolve()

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

  /** Sends the changes of a field. Returns the error if one of them has failed. */
  async function save(field: Field) {
    const { key } = field
    for (const { body, apply } of changesOf([field], form.saved.value, form.values.value)) {
      form.noteAttempt()
      // The user may leave before the reply arrives.
      page.unanswered.value = true
      const outcome = await send(field, body)
      page.unanswered.value = mayHaveSucceeded(outcome)
      const { ret, err } = outcome
      if (!succeeded(ret)) {
        const msg = ret?.msg || err?.msg || '保存失败'
        return { msg, reason: page.unanswered.value ? NO_REPLY : msg, hasReply: !err }
      }
      form.saved.value = apply(form.saved.value)
      page.toast(notes.get(key) || ret!.msg || '')
      page.sendEvent('taskUpdateEvent', { taskId: id, key, value: form.saved.value[key] })
    }
  }

  /** The server refuses an end before its start, so the date that makes room for the other one goes first. */
  function dueFields() {
    const [start, end] = [form.values.value.startDate, form.saved.value.endDate].map(String)
    const first = start > end ? 'endDate' : 'startDate'
    return [...due.values()].sort((a, b) => Number(b.key === first) - Number(a.key === first))
  }

  async function saveDue() {
    const before = form.saved.value
    if ([...due.values()].some(form.hasConflict) && !(await form.mergeOtherChanges())) {
      due.forEach((field) => explain(field, UNSAVED))
      return due.clear()
    }
    let failure = ''
    for (const field of dueFields()) {
      // What is not sent any more is restored when the task opens again.
      if (!page.isOpen()) break
      // Deleted before the request, because the user may change the field again during it.
      due.delete(field.key)
      const failed = await save(field)
      explain(field, failed?.reason ?? '')
      if (!failed) continue
      due.set(field.key, field)
      failure = failed.msg
      if (!failed.hasReply) break
    }
    if (failure) page.toast(failure)
    if (form.saved.value === before) return
    if (page.isOpen()) form.loaded.load()
    else reloadPages()
  }

  const saveAll = () => (last = last.then(saveDue))

  /** Saves a field that the user has completed. */
  function settle(field: Field) {
    if (field.key === TITLE && !String(form.values.value[TITLE]).trim()) {
      form.set(field, form.saved.value[TITLE])
      return page.toast('请输入任务标题')
    }
    if (parseError(field, form.values.value[field.key])) return
    due.set(field.key, field)
    saveAll()
  }

  return {
    errors,
    settle,
    /** Waits for running saves, and retries failed ones once. */
    saveAll,
    /** Saves what has been restored or has failed, after merging the changes of other users. */
    saveRest: once(async () => {
      if (!(await form.mergeOtherChanges())) return
      form.changedFields().forEach(settle)
      await page.busy(last)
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
