import { computed, ref, shallowRef } from 'vue'
import { trackNewest } from '@/kit/once'
import type { Page } from '@/kit/page'
import { APPROVER } from '@/shared/approvals'
import type { FlowNode } from '../approval'
import { useChosenUsers, type FlowForm } from './chosenUsers'
import type { ConditionValue } from './conditions'
import type { NextFlows } from './flowNodes'

interface FlowOptions {
  /** Returns the nodes of the template or of the approval, as the server has them. */
  nodes: () => FlowNode[]
  /** Returns the values of the fields on which the flow depends. */
  conditions: () => ConditionValue[]
  /** Returns further parameters: the template or the approval, and the node to start from. */
  from: (flows: FlowNode[]) => object
  /** Combines the nodes of the template or of the approval with those that the server returns for the form's values. */
  merge: (nodes: FlowNode[], next?: FlowNode[]) => FlowNode[]
}

/** The flow of an approval. It depends on the form's values and on the users chosen for its nodes. */
export function useFlow(
  page: Pick<Page, 'ajaxPostJson'>,
  form: FlowForm,
  { nodes, conditions, from, merge }: FlowOptions,
) {
  const next = shallowRef<NextFlows>()
  const isAsking = ref(false)

  const { withUsers, choose, forgetChosen } = useChosenUsers(form)
  const merged = computed(() => merge(withoutProposals(nodes()), next.value?.nextAllConfigFlowList))
  const flows = computed(() => withUsers(merged.value))

  /** The request whose reply `next` is or will be, and whether it succeeds. */
  let asked = ''
  let answer: Promise<boolean> = Promise.resolve(true)
  const newest = trackNewest()

  async function ask(body: object): Promise<boolean> {
    const isNewest = newest()
    isAsking.value = true
    const reply = await page.ajaxPostJson<NextFlows>('Api/approval/getNextFlowsByConfigFlowId', body)
    // The form has changed in the meantime.
    if (!isNewest()) return answer
    isAsking.value = false
    if (reply)
      next.value = {
        nextAllConfigFlowList: withoutProposals(reply.data?.nextAllConfigFlowList),
        appendConfigFlowList: withoutProposals(reply.data?.appendConfigFlowList),
      }
    else asked = ''
    return !!reply
  }

  return {
    /** The nodes of the template or of the approval, with those that follow from the form's values and the chosen users. */
    flows,
    isAsking,
    /** The nodes that the form's values add to the template or the approval. */
    appended: computed(() => withUsers(next.value?.appendConfigFlowList ?? [])),
    /** The flow of a new approval as it is sent. */
    launched: computed(() => {
      const template = merged.value.filter(({ isPost }) => !isPost)
      return withUsers(merge(template, next.value?.appendConfigFlowList))
    }),

    choose,
    forgetChosen,
    /** Updates the flow to match the form. Returns false on failure; the user has been notified. */
    follow() {
      const body = { ...from(flows.value), fields: conditions() }
      const key = JSON.stringify(body)
      if (key !== asked) {
        asked = key
        answer = ask(body)
      }
      return answer
    },
  }
}

/** Users whom the approver of the previous node chooses are never proposed, whatever the server sends. */
const withoutProposals = (nodes: FlowNode[] = []) =>
  nodes.map((node) => (node.approvalType === APPROVER.chosenBefore ? { ...node, users: [] } : node))
