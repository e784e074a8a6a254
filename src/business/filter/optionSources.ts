/*
 * Finds out where the options of a filter field come from and loads them as pairs of key and
 * value. Choosing the source sends nothing: the result is a function that makes the request once
 * it gets a page. Projects have a fixed set of operations, while fields of other modules use the
 * path from their configuration, provided that `ownPath` accepts it.
 */
import { dropDownItems, type DropDownItem, type ReplyItems } from '@/fields/options'
import { PROJECTS } from '@/shared/modules'
import type { Page } from '@/kit/page'
import { listOf } from '@/kit/reply'
import type { Code } from '@/shared/codes'
import { kindOf } from '@/shared/fieldConf'
import { getText } from '@/shared/markup'
import type { FilterField } from './filterFields'

export interface Question {
  item: FilterField
  businessCode: string
  /** The project template whose projects are listed. */
  templateId?: Code
}

/** Loads options. Returns `undefined` on failure. */
type Ask = (page: Page) => Promise<DropDownItem[] | undefined>
/**
 * An empty list means that the field has no options, unlike `undefined`, which reports a failure.
 */
const nothing: Ask = async () => []

const VALUES_IN_USE = 'Api/userConf/queryFieldValueList'

/**
 * The stored text itself is the key; `toText` changes only what is shown. An `undefined` from
 * `listOf` is passed on.
 */
const texts =
  (path: string, fields: object, toText = (stored: string) => stored): Ask =>
  async (page) =>
    (await listOf(page.ajaxPostForm<string[]>(path, { ...fields })))?.map((stored) => ({
      key: stored,
      value: toText(stored),
    }))

const people =
  (path: string, body: object): Ask =>
  async (page) =>
    (await listOf(page.ajaxPostJson<{ userId: number; nickName: string }[]>(path, body)))?.map(
      ({ userId, nickName }) => ({ key: userId, value: nickName }),
    )

/** The options of project fields come from the values in existing projects. */
function projectOptions(field: FilterField, configId: Code): Ask {
  const { formCode, apiRest } = field
  const scope = { configId, pattern: '' }
  const sources: Record<string, Ask | undefined> = {
    workflowName: texts('Api/workflow/queryWorkflowNameTxtValue', scope),
    lastMilestone: texts('Api/workflow/queryMilestonesTxtValue', scope),
    createUser: people('Api/workflow/queryWorkflowCreateUserList', scope),
    chargeUser: people('Api/workflow/queryWorkflowChargeUserList', scope),
  }
  // Such a field has no operation of its own, so its `formCode` goes along as `configFieldId`. The
  // named sources above take precedence, and fields of other kinds get no options.
  const isOwnText = kindOf(field) === 'text' && apiRest === 'bbb'
  return (
    sources[formCode] ??
    (isOwnText ? texts('Api/workflow/queryFieldTypeTxtValue', { ...scope, configFieldId: formCode }, getText) : nothing)
  )
}

/** Validates an option path from the server's configuration: only the server's own operations are allowed. */
export const ownPath = (apiRest?: string) => /^\/*(Api\/[\w/]+(\?[\w=&]*)?)$/.exec(apiRest ?? '')?.[1]

/** Returns the request that loads a field's options. Some fields have none. */
export function optionSource({ item, businessCode, templateId = '' }: Question): Ask {
  // This comes before the path check because project fields do not use `apiRest` as a path.
  if (businessCode === PROJECTS) return projectOptions(item, templateId)
  const { formCode } = item
  // Leading slashes are dropped, so '/Api/userConf/queryFieldValueList' equals `VALUES_IN_USE`
  // below. A full web address does not match and gives an empty list.
  const path = ownPath(item.apiRest)
  if (!path) return nothing
  return async (page) => {
    // The values in use are asked for by POST, with an empty search text; other paths by GET.
    const reply = await (path === VALUES_IN_USE
      ? page.ajaxPostJson<ReplyItems>(path, { businessCode, formCode, searchValue: '' })
      : page.ajaxGet<ReplyItems>(path, { businessCode, formCode }))
    return reply && dropDownItems(reply.data)
  }
}
