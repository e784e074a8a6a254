import { ref, shallowRef } from 'vue'
import { turns } from '@/kit/once'
import type { Page } from '@/kit/page'
import type { ConditionValue } from './conditions'
import type { NextFlows } from './flow'
import type { ApprovalFlow } from './records'

interface FlowOptions {
  /** Returns the values of the fields on which the flow depends. */
  conditions: () => ConditionValue[]
  /** Returns further parameters: the template or the approval, and the node to start from. */
  from: (flows: ApprovalFlow[]) => object
  merge: (shown: ApprovalFlow[], next: ApprovalFlow[]) => ApprovalFlow[]
}

/** The flow of an approval, which depends on the form's values. */
export function useFlow(page: Page, { conditions, from, merge }: FlowOptions) {
  const flows = shallowRef<ApprovalFlow[]>([])
  const isAsking = ref(false)
  /** The additional nodes besides those of the template or the approval. */
  const appended = shallowRef<ApprovalFlow[]>()
  const newest = turns()
  /** The values for which the current flow was loaded. */
  let followed = ''

  return {
    flows,
    isAsking,
    appended,

    begin(given: ApprovalFlow[]) {
      flows.value = given
      followed = ''
    },
    /** Sets the users chosen for a node. */
    choose(node: ApprovalFlow, chosen: Partial<ApprovalFlow>) {
      flows.value = flows.value.map((each) => (each.id === node.id ? { ...each, ...chosen } : each))
    },
    /** Updates the flow to match the form. Returns false on failure; the user has been notified. */
    async follow() {
      const fields = conditions()
      const key = JSON.stringify(fields)
      const isNewest = newest()
      isAsking.value = key !== followed
      if (!isAsking.value) return true
      const reply = await page.ajaxPostJson<NextFlows>('Api/approval/getNextFlowsByConfigFlowId', {
        ...from(flows.value),
        fields,
      })
      if (!isNewest()) return false
      isAsking.value = false
      if (!reply) return false
      appended.value = reply.data?.appendConfigFlowList ?? []
      flows.value = merge(flows.value, reply.data?.nextAllConfigFlowList ?? [])
      followed = key
      return true
    },
  }
}
