/** What a form tells and asks its user about input that others have changed, or that may have been saved. */
import { copyText } from '@/host/clipboard'
import type { Field } from '@/fields/field'
import { isAttached, textOf } from '@/fields/kinds'
import type { Page } from '@/kit/page'
import type { BizAttachment } from '@/shared/attachments'

/** Returns a field with its value as a line of text. */
export function lineOf(field: Field, value: unknown) {
  const text = isAttached(field.kind)
    ? ((value ?? []) as BizAttachment[]).map(({ showName, dicValue }) => showName || dicValue).join('、')
    : textOf(field, value)
  return `${field.label}：${text}`
}

/** Shows the input that could not be kept, and offers to copy it. */
export async function tellLost(page: Page, lines: string[]) {
  const text = lines.join('\n')
  const question = { title: '内容已更新', msg: `您填写的以下内容未保存：\n${text}` }
  if (await page.confirmed(question, '复制', '关闭'))
    await copyText(text).then(
      () => page.toast('复制成功'),
      () => page.toast('复制失败'),
    )
}

/** Asks whether the user's values replace those that others have saved in the same fields. */
export const mayReplace = (page: Page, lines: string[]) =>
  page.confirmed({ title: '他人刚刚填写了相同的内容', msg: `${lines.join('\n')}\n\n确定以您填写的内容为准吗？` })

/** Asks whether to restore the input of an attempt without a reply. */
export async function mayRestore(page: Page) {
  const question = {
    title: '上次提交没有收到回复',
    msg: '内容可能已经保存，请先查看列表，以免重复。是否恢复当时填写的内容？',
  }
  return (await page.confirm(question, '重新填写', '恢复')) !== '重新填写'
}
