import { shallowRef } from 'vue'
import { changesOf } from '@/business/detail/edits'
import type { useForm } from '@/business/form/useForm'
import type { Field } from '@/fields/field'
import { misread } from '@/fields/kinds'
import { optionText } from '@/fields/options'
import type { Page } from '@/kit/page'
import { http, succeeded } from '@/kit/requests'
import type { BizAttachment } from '@/shared/attachments'
import { formatTimeStr } from '@/shared/dates'
import { asMarkup } from '@/shared/text'
import type { TaskDetail, TaskParam } from './taskDetail'
import { movedDate } from './taskDates'
import { REMARK } from './taskFields'

/** New pictures of tasks are posted without their size. */
const asPicture = (item: BizAttachment) => (item.id ? item : { ...item, fileSize: '' })

const DATES: Record<string, 'start' | 'end' | undefined> = { startDate: 'start', endDate: 'end' }

/**
 * A task has no button that saves: each field is saved as soon as it is complete, one after the other, while people go on.
 * What failed says why, and is sent again with the next change.
 */
export function useSaving(page: Page<TaskParam>, form: ReturnType<typeof useForm<TaskDetail>>) {
  const { id, projectId } = page.pageParam
  const due = new Map<string, Field>()
  /** Why fields are not saved, by their keys. */
  const troubles = shallowRef<Record<string, string>>({})
  /** What people are told in place of the server's word: why a date is another than they have chosen. */
  const notes = new Map<string, string>()
  let last: Promise<unknown> = Promise.resolve()

  /** Makes one change, whatever it is. */
  const edit = (change: object) => http.json('Api/projectTask/edit', { id, projectId, ...change })

  function send({ key, kind, options, raw }: Field, body: Record<string, unknown>) {
    if (DATES[key])
      return http.json('Api/workflow/link/node/changeTaskNodeWithAdventure', {
        id: form.loaded.data.value!.node.id,
        [key]: `${body[key]}:00`,
      })
    if (kind === 'images')
      return edit({ bizAttachmentVoList: (body.bizAttachmentVoList as BizAttachment[]).map(asPicture) })
    if (key === REMARK) return edit({ [key]: asMarkup(String(body[key])) })
    // Of the firm's own choices the server keeps the text.
    return edit(raw && kind === 'option' ? { [key]: optionText(body[key], options) } : body)
  }

  async function saveDue() {
    let isSaved = false
    for (const field of due.values()) {
      const { key } = field
      for (const { body, apply } of changesOf([field], form.saved.value, form.values.value)) {
        const { ret, err } = await send(field, body)
        if (!succeeded(ret)) {
          const reason = ret?.msg || err?.msg || '保存失败'
          troubles.value = { ...troubles.value, [key]: reason }
          return page.toast(reason)
        }
        form.saved.value = apply(form.saved.value)
        page.toast(notes.get(key) || ret!.msg || '')
        page.sendEvent('taskUpdateEvent', { taskId: id, key, value: form.saved.value[key] })
        isSaved = true
      }
      due.delete(key)
      troubles.value = { ...troubles.value, [key]: '' }
    }
    if (isSaved) await form.loaded.load()
  }

  /** A date keeps to working hours; one that does not count goes back to what it was. */
  function adjustToWorkingHours(field: Field, kind: 'start' | 'end') {
    const { time, message } = movedDate(kind, `${form.values.value[field.key]}:00`, form.loaded.data.value!.node)
    form.set(field, time ? formatTimeStr(time) : form.saved.value[field.key])
    if (time) notes.set(field.key, message)
    else page.toast(message)
  }

  return {
    troubles,
    edit,
    settle(field: Field) {
      const kind = DATES[field.key]
      if (kind) adjustToWorkingHours(field, kind)
      if (misread(field, form.values.value[field.key])) return
      due.set(field.key, field)
      last = last.then(saveDue)
    },
    /** Whether all that was written is saved, once what is under way has ended. What has failed before is tried once more. */
    async isAllSaved() {
      page.blurInput()
      await (last = last.then(saveDue))
      return !form.isChanged.value
    },
  }
}
