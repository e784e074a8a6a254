/** Replies of the server: their format, and what callers read from them. */
import type { Outcome } from '@/host/network'
import { REPLY_CODE, same } from '@/shared/codes'

/** The reply format of all server operations. */
export interface AjaxRet<T = unknown> {
  code: number | string
  msg?: string
  data?: T
}

/** Returns the reply's data, or `undefined` if the request failed. */
export const dataOf = async <T>(request: Promise<AjaxRet<T> | undefined>) => (await request)?.data
/** Returns the list in a reply, or `undefined` if the request failed. Servers omit an empty list or send an empty text. */
export async function listOf<T>(request: Promise<AjaxRet<T[]> | undefined>) {
  const reply = await request
  return reply && (reply.data || [])
}
/** Returns the list in a page of results, or `undefined` if the request failed. */
export async function pageListOf<T>(request: Promise<AjaxRet<{ list?: T[] }> | undefined>) {
  const reply = await request
  return reply && (reply.data?.list || [])
}

export const succeeded = (ret?: AjaxRet) => same(ret?.code, REPLY_CODE.done)

/** Whether a failed request may have been carried out. */
export const mayHaveSucceeded = ({ err }: Outcome<unknown>) => err?.fate === 'unknown'
