import { shallowRef } from 'vue'
import { changesOf } from '@/business/detail/edits'
import type { useForm } from '@/business/form/useForm'
import type { Field } from '@/fields/field'
import { parseError } from '@/fields/kinds'
import { optionText } from '@/fields/options'
import type { Page } from '@/kit/page'
import { http, succeeded } from '@/kit/http'
import type { BizAttachment } from '@/shared/attachments'
import { formatTime } from '@/shared/dates'
import type { TaskDetail, TaskParam } from './taskDetail'
import { movedDate } from './taskDates'

/** The server expects new pictures of tasks without their size. */
const asPicture = (item: BizAttachment) => (item.id ? item : { ...item, fileSize: '' })

const DATES: Record<string, 'start' | 'end' | undefined> = { startDate: 'start', endDate: 'end' }

/**
 * Saves each field of a task as soon as it is complete, one after the other, because the page has no save button. A
 * failed field shows the reason and is sent again with the next change; it does not hold up the others.
 */
export function useSaving(page: Page<TaskParam>, form: ReturnType<typeof useForm<TaskDetail>>) {
  const { id, projectId } = page.pageParam
  const due = new Map<string, Field>()
  /** Why fields could not be saved, by field key. */
  const errors = shallowRef<Record<string, string>>({})
  /** Messages that replace the server's after a save, for example why a date was adjusted. */
  const notes = new Map<string, string>()
  let last: Promise<unknown> = Promise.resolve()

  /** Sends a single change. */
  const edit = (change: object) => http.json('Api/projectTask/edit', { id, projectId, ...change })

  function send({ key, kind, options, raw }: Field, body: Record<string, unknown>) {
    if (DATES[key])
      return http.json('Api/workflow/link/node/changeTaskNodeWithAdventure', {
        id: form.loaded.data.value!.node.id,
        [key]: `${body[key]}:00`,
      })
    if (kind === 'images')
      return edit({ bizAttachmentVoList: (body.bizAttachmentVoList as BizAttachment[]).map(asPicture) })
    // The server stores the text of the firm's own options.
    return edit(raw && kind === 'option' ? { [key]: optionText(body[key], options) } : body)
  }

  /** Sends the changes of a field. Returns why one has failed, and whether the server has replied. */
  async function save(field: Field) {
    const { key } = field
    for (const { body, apply } of changesOf([field], form.saved.value, form.values.value)) {
      const { ret, err } = await send(field, body)
      if (!succeeded(ret)) return { reason: ret?.msg || err?.msg || '保存失败', hasReply: !err }
      form.saved.value = apply(form.saved.value)
      page.toast(notes.get(key) || ret!.msg || '')
      page.sendEvent('taskUpdateEvent', { taskId: id, key, value: form.saved.value[key] })
    }
  }

  async function saveDue() {
    const before = form.saved.value
    let failure: Awaited<ReturnType<typeof save>>
    for (const field of [...due.values()]) {
      const { key } = field
      // Deleted before the request, because the user may change the field again during it.
      due.delete(key)
      const failed = await save(field)
      errors.value = { ...errors.value, [key]: failed?.reason ?? '' }
      if (!failed) continue
      due.set(key, field)
      failure = failed
      if (!failed.hasReply) break
    }
    if (failure) page.toast(failure.reason)
    if (form.saved.value !== before) await form.loaded.load()
  }

  /** Moves a date to working hours, or restores the previous one if the new date is not allowed. */
  function adjustToWorkingHours(field: Field, kind: 'start' | 'end') {
    const { time, message } = movedDate(kind, `${form.values.value[field.key]}:00`, form.loaded.data.value!.node)
    form.set(field, time ? formatTime(time) : form.saved.value[field.key])
    if (time) notes.set(field.key, message)
    else page.toast(message)
  }

  return {
    errors,
    edit,
    settle(field: Field) {
      const kind = DATES[field.key]
      if (kind) adjustToWorkingHours(field, kind)
      if (parseError(field, form.values.value[field.key])) return
      due.set(field.key, field)
      last = last.then(saveDue)
    },
    /** Waits for running saves, retries failed ones once, and returns whether everything is saved. */
    async isAllSaved() {
      page.blurInput()
      await (last = last.then(saveDue))
      return !form.isChanged.value
    },
  }
}
