import { watch } from 'vue'
import { changesOf } from '@/business/detail/edits'
import type { DateKind } from '@/business/nodes/workTime'
import type { Field } from '@/fields/field'
import { isAttached, parseError } from '@/fields/kinds'
import { optionText } from '@/fields/options'
import { NO_REPLY, reloadPages } from '@/kit/changes'
import { once } from '@/kit/once'
import type { Page } from '@/kit/page'
import { http } from '@/kit/http'
import { mayHaveSucceeded, succeeded } from '@/kit/reply'
import type { BizAttachment } from '@/shared/attachments'
import { formatTime } from '@/shared/dates'
import type { TaskParam, useTask } from './taskDetail'
import { movedDate } from './taskDates'

/** The server expects new pictures of tasks without their size. */
const asPicture = (item: BizAttachment) => (item.id ? item : { ...item, fileSize: '' })

/** The planned dates, and what their operation calls them. */
const DATES: Record<string, { kind: DateKind; sentAs: string } | undefined> = {
  plannedStart: { kind: 'start', sentAs: 'startDate' },
  plannedEnd: { kind: 'end', sentAs: 'endDate' },
}

const TITLE = 'taskContent'

/** What fields say that differ from the server's data and are not being sent. */
const UNSAVED = '尚未保存'

/**
 * Saves each field of a task as soon as it is complete, because the page has no save button. Fields do not wait for each
 * other, only for their own earlier value. Those that are restored or have failed show the reason; as long as there is
 * one, the page offers `saveRest`.
 */
export function useSaving(page: Page<TaskParam>, form: ReturnType<typeof useTask>) {
  const { id, projectId } = page.pageParam
  /** The fields that the user has completed, but that are not stored yet. */
  const due = new Map<string, Field>()
  const explain = ({ key }: Field, reason: string) => {
    form.errors.value = { ...form.errors.value, [key]: reason }
  }
  watch(form.loaded.data, () => form.changedFields().forEach((field) => explain(field, UNSAVED)), { once: true })
  /** Messages that replace the server's after a save, for example why a date was adjusted. */
  const notes = new Map<string, string>()
  /** The fields whose last change has got no reply yet. The draft keeps them if the user leaves. */
  const unanswered = new Set<string>()
  function noteReply(key: string, isMissing: boolean) {
    unanswered[isMissing ? 'add' : 'delete'](key)
    page.unanswered.value = unanswered.size > 0
  }

  function send({ key, kind, options, raw }: Field, body: Record<string, unknown>) {
    const date = DATES[key]
    if (date)
      return http.json('Api/workflow/link/node/changeTaskNodeWithAdventure', {
        id: form.loaded.data.value!.node.id,
        [date.sentAs]: `${body[key]}:00`,
      })
    const edit = (change: object) => http.json('Api/projectTask/edit', { id, projectId, ...change })
    if (kind === 'images')
      return edit({ bizAttachmentVoList: (body.bizAttachmentVoList as BizAttachment[]).map(asPicture) })
    // The server stores the text of the firm's own options.
    return edit(raw && kind === 'option' ? { [key]: optionText(body[key], options) } : body)
  }

  async function save(field: Field) {
    const { key } = field
    // The user may change the field again during the request.
    due.delete(key)
    const changes = changesOf([field], form.saved.value, form.values.value)
    if (!changes.length) noteReply(key, false)
    for (const { body, apply } of changes) {
      const forget = form.noteAttempt(apply(form.saved.value))
      noteReply(key, true)
      const outcome = await send(field, body)
      noteReply(key, mayHaveSucceeded(outcome))
      if (!mayHaveSucceeded(outcome)) forget()
      const { ret, err } = outcome
      if (!succeeded(ret)) {
        const msg = ret?.msg || err?.msg || '保存失败'
        page.toast(msg)
        due.set(key, field)
        return explain(field, unanswered.has(key) ? NO_REPLY : msg)
      }
      form.saved.value = apply(form.saved.value)
      page.toast(notes.get(key) || ret!.msg || '')
      page.sendEvent('taskUpdateEvent', { taskId: id, key, value: form.saved.value[key] })
    }
    explain(field, '')
    if (!changes.length) return
    if (page.isOpen()) form.refresh()
    else reloadPages()
  }

  /**
   * The server refuses an end before its start, so the dates wait for each other, and the end goes first if it moves
   * forward.
   */
  const groupOf = ({ key }: Field) => (DATES[key] ? 'dates' : key)
  const last = new Map<string, Promise<void>>()
  /** Saves the due fields of a group after those that are being saved. */
  function saveNext(group: string) {
    const saved = (last.get(group) ?? Promise.resolve()).then(async () => {
      const fields = [...due.values()].filter((field) => groupOf(field) === group)
      // Files are removed by the server's id, and one that has arrived without a reply would be stored twice.
      const hasFiles = fields.some(({ kind }) => isAttached(kind))
      if (hasFiles) form.loaded.load()
      // After a change without a reply, nobody knows yet which of them differ from the server's.
      const isGuess = fields.length > 0 && form.loaded.isGuess.value
      if ((hasFiles || isGuess) && !(await form.loaded.settled()))
        return fields.forEach((field) => explain(field, UNSAVED))
      if (fields.some(form.hasConflict) && !(await form.mergeOtherChanges()))
        return fields.forEach((field) => {
          due.delete(field.key)
          explain(field, UNSAVED)
        })
      const [end, storedEnd] = [form.values, form.saved].map(({ value }) => String(value.plannedEnd ?? ''))
      const first = storedEnd && end > storedEnd ? 'end' : 'start'
      fields.sort((a, b) => Number(DATES[b.key]?.kind === first) - Number(DATES[a.key]?.kind === first))
      // If the page closes, the draft keeps the rest.
      for (const field of fields) if (page.isOpen()) await save(field)
    })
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
    } else if (parseError(field, value)) return false
    due.set(field.key, field)
    return true
  }

  return {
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
      const previewStartDate = String(form.values.value.plannedStart ?? '')
      const { time, message } = movedDate(DATES[field.key]!.kind, `${picked}:00`, { ...node, previewStartDate })
      if (!time) return page.toast(message)
      notes.set(field.key, message)
      form.set(field, formatTime(time))
    },
  }
}
