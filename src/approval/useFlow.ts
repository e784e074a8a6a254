import { ref, shallowRef } from 'vue'
import { turns } from '@/kit/once'
import type { Page } from '@/kit/page'
import type { ConditionValue } from './conditions'
import type { NextFlows } from './flow'
import type { ApprovalFlow } from './records'

interface FlowOptions {
  /** What the form says now in the fields on which the flow depends. */
  conditions: () => ConditionValue[]
  /** What else is asked with: the template or the approval, and the node from which on. */
  from: (flows: ApprovalFlow[]) => object
  merge: (shown: ApprovalFlow[], next: ApprovalFlow[]) => ApprovalFlow[]
}

/** The way of an approval, which follows from what its form says. */
export function useFlow(page: Page, { conditions, from, merge }: FlowOptions) {
  const flows = shallowRef<ApprovalFlow[]>([])
  const isAsking = ref(false)
  /** The nodes that come in addition to those of the template or the approval. */
  const appended = shallowRef<ApprovalFlow[]>()
  const newest = turns()
  /** What the flow that is shown follows from. */
  let followed = ''

  return {
    flows,
    isAsking,
    appended,

    begin(given: ApprovalFlow[], follows = '') {
      flows.value = given
      followed = follows
    },
    /** Whom somebody has chosen for a node. */
    choose(node: ApprovalFlow, chosen: Partial<ApprovalFlow>) {
      flows.value = flows.value.map((each) => (each.id === node.id ? { ...each, ...chosen } : each))
    },
    /** Brings the flow in line with the form; whether it is. The person has been told if not. */
    async follow() {
      const fields = conditions()
      const asked = JSON.stringify(fields)
      const isNewest = newest()
      isAsking.value = asked !== followed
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
      followed = asked
      return true
    },
  }
}
