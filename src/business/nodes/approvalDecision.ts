import type { Page } from '@/kit/page'
import { http, succeeded } from '@/kit/http'
import { REPLY_CODE, same } from '@/shared/codes'

/** The result of a decision: saved, refused, already decided by another user, or unknown because no reply arrived. */
export type DecisionOutcome = 'done' | 'refused' | 'over' | 'unknown'

/** Sends a decision on an approval, and notifies the user and the pages that show approvals of the result. */
export async function sendDecision(page: Page, path: string, body: object): Promise<DecisionOutcome> {
  const { ret, err } = await (path.endsWith('Operation') ? http.form : http.json)<null>(path, { ...body })
  page.sendEvent('aprvDtlsSuccess')
  if (err) {
    page.errorCallback('', err)
    return 'unknown'
  }
  if (!succeeded(ret)) {
    page.retCallback(ret)
    return same(ret.code, REPLY_CODE.refused) ? 'over' : 'refused'
  }
  page.toast(ret.msg)
  page.sendEvent('approvalHandleEvent')
  page.sendEvent('updateAprvNum')
  return 'done'
}
