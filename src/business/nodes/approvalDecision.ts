import type { Page } from '@/kit/page'
import { http, succeeded } from '@/kit/http'
import { REPLY_CODE, same } from '@/shared/codes'

/**
 * How a decision has ended: saved, refused, or already made by another user. It is `open` if it could not be sent or got no
 * reply.
 */
export type DecisionOutcome = 'done' | 'refused' | 'over' | 'open'

/** Sends a decision on an approval, and notifies the user and the pages that show approvals of the result. */
export async function sendDecision(page: Page, path: string, body: object): Promise<DecisionOutcome> {
  const { ret, err } = await (path.endsWith('Operation') ? http.form : http.json)<null>(path, { ...body })
  page.sendEvent('aprvDtlsSuccess')
  if (!succeeded(ret)) {
    page.showFailure({ ret, err })
    if (err) return 'open'
    return same(ret.code, REPLY_CODE.refused) ? 'over' : 'refused'
  }
  page.toast(ret!.msg)
  page.sendEvent('approvalHandleEvent')
  page.sendEvent('updateAprvNum')
  return 'done'
}
