/** Records of the modules, with their comments: new, changed, deleted, followed. */
import type { BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { ORDER_STATE, SHIPMENT_STATE, SHOW_TYPES } from '@/shared/dictionaries'
import { findPath, followPaths } from '@/shared/modulePaths'
import {
  DEMANDS,
  moduleOf,
  moduleRows,
  ORDERS,
  PROJECTS,
  STATISTICS,
  WORK_REPORTS,
  type BusinessCode,
} from '@/shared/modules'
import { contains, findNew, hasFiles, lookup, onceOnly, type Ask, type Lookup, type Lookups, type Row } from './lookup'

/**
 * `Row` keeps the other fields of a request accessible by name, so that they can be compared with
 * the stored record.
 */
type Changed = Row & { id: Code }
type Edited = Changed & { bizAttachmentVoList?: BizAttachment[] }
/** The `listType` of the user's own reports. */
const WRITTEN_REPORTS = 2

/**
 * `String` also accepts the `ids` of a deletion: an array with one id, [5], becomes "5". If the
 * server refuses the record, the result is `undefined`, which the deletions below take as the sign
 * that it is gone.
 */
const recordOf = (ask: Ask, code: BusinessCode, id: unknown) => ask.get(findPath(code, String(id)))

const DONE = '恭喜你，操作成功'

/** How to find out whether the user follows a record. */
function following(code: BusinessCode, isFollowed: (ask: Ask, id: unknown) => Promise<boolean>): Lookups {
  // `lookupOf` cuts the query off an address before it searches the table, so a path that is a key
  // here must not have one. The values of the query are not lost: they arrive in `sent`, where
  // `followIdKey` names the id.
  const { follow, unfollow, followIdKey } = followPaths(code)
  return {
    [follow]: lookup<Row>(DONE, (sent, ask) => isFollowed(ask, sent[followIdKey])),
    [unfollow.replace(/\?.*/, '')]: lookup<Row>(DONE, async (sent, ask) => !(await isFollowed(ask, sent[followIdKey]))),
  }
}

/** The operations that most modules share. */
function ofModule(code: BusinessCode): Lookups {
  // A module without an `apiName` has no paths to build, so it adds no entries.
  const { apiName, title } = moduleOf(code)!
  if (!apiName) return {}
  return {
    [`Api/${apiName}/save`]: lookup<Row>('新增成功', async (sent, ask) => {
      // `title` is the name of the field that the search and the comparison use. Without it there
      // is nothing to look for, and the answer stays open.
      if (!title) return
      const query = { page: 1, rows: 10, seachkey: sent[title] }
      // Only the title is compared, so `findNew` needs the creator and the time to tell the new
      // record from older ones with the same title.
      return findNew(await ask.rows('json', `Api/${apiName}/queryList`, query), ask, { [title]: sent[title] })
    }),
    [`Api/${apiName}/edit`]: lookup<Edited>('修改成功', async ({ bizAttachmentVoList, ...values }, ask) => {
      // The files are set apart because the record lists them under another key,
      // `bizAttachmentList`, and because an edit sends only the changes to them. All other values,
      // the id included, must be in the record as sent.
      const record = await recordOf(ask, code, values.id)
      // A new owner can close the record to the current user.
      if (!record) return 'chargeUser' in values || undefined
      return contains(record, values) && hasFiles(record, bizAttachmentVoList)
    }),
    [`Api/${apiName}/delete`]: onceOnly<{ ids: unknown }>(
      '删除成功',
      async ({ ids }, ask) => !(await recordOf(ask, code, ids)),
    ),
    ...following(code, async (ask, id) => same((await recordOf(ask, code, id))?.isFollow, 1)),
  }
}

/** The lists that contain a new order, shipment or price, with the keys of their products there and in the request. */
const tradeLookup = (path: string, terms: object, sentKey: string, listedKey: string): Lookup =>
  lookup<Row>('新增成功', async (sent, ask) => {
    // `terms` limits the list to the state that the caller expects of a new entry, which leaves
    // fewer old rows among the ten.
    const found = await ask.rows('json', path, { page: 1, rows: 10, ...terms })
    // Reduces each product to its price and number and drops those that are empty or zero, so they
    // are not compared: { price: 0, number: 3 } becomes { number: 3 }. A sent { price: "2.50",
    // number: 4 } matches a listed { price: 2.5, number: "4" }, whatever other fields that line
    // has. The order of the lines does not matter.
    const lines = (sent[sentKey] as Row[]).map(({ price, number }) => ({
      ...(price ? { price } : {}),
      ...(number ? { number } : {}),
    }))
    return findNew(found, ask, { [listedKey]: lines })
  })

const quotations = (ask: Ask, terms: object) =>
  ask.rows('json', 'Api/ordermanagementShowPrice/queryListForSupplier', { page: 1, rows: 100, ...terms })
/**
 * Takes two steps, since prices are not in the list of quotations: it first reads the quotations
 * of the product, then the price lists of each. `kind` is the key of the list to search. Only the
 * first price of the request is compared.
 */
const newPrice = (kind: string) =>
  lookup<{ productId: Code; priceList: Row[] }>('新增成功', async ({ productId, priceList: [{ price }] }, ask) => {
    const found = (await quotations(ask, { productId })) ?? []
    const lists = await Promise.all(
      found.map(({ id }) => ask.json<Record<string, Row[]>>('Api/ordermanagementShowPrice/queryPriceList', { id })),
    )
    // Joins the lists of all quotations into one. A list that the server refuses or that lacks
    // this kind adds nothing.
    const prices = lists.flatMap((all) => all?.[kind] ?? [])
    // `findNew` judges the age of a row by `createTime`, so the time of the last update is put in
    // its place. A price of 12.5 updated a minute after the request counts as the new one, even if
    // its row is older.
    return findNew(
      prices.map((one) => ({ ...one, createTime: one.updateTime })),
      ask,
      { price },
    )
  })

const visitOf = (ask: Ask, id: Code) => ask.get(`Api/signIn/${id}/findSignIn`)
interface Visit extends Row {
  id: Code
  leaveLocation?: string
  arriveLocation?: string
}

/** The comments on orders have an operation of their own. */
const comments = (ask: Ask, { businessCode, businessId, businessIdStr }: Row) => {
  const path = same(businessCode, ORDERS) ? 'Api/comment/queryCrossPage' : 'Api/comment/queryPage'
  return ask.rows('get', path, { businessCode, businessId, businessIdStr })
}

/**
 * Later entries replace earlier ones with the same path. The shared entries of the modules
 * therefore come first, and the specific ones below win over them.
 */
export const recordLookups: Lookups = {
  ...Object.assign({}, ...moduleRows.map(([code]) => ofModule(code))),
  ...following(PROJECTS, async (ask, id) =>
    same((await ask.json('Api/workflow/get', { id, taskParam: null }))?.isFollow, 1),
  ),
  ...following(
    STATISTICS,
    async (ask, id) =>
      !!(await ask.get<Row[]>('Api/statis/queryAllStatis'))?.some((row) => same(row.id, id) && same(row.isFollow, 1)),
  ),

  'Api/demand/editField': lookup<{ ids: Code; formCode: string; newFieldValue: Code }>(
    '修改成功',
    async ({ ids, formCode, newFieldValue }, ask) =>
      contains(await recordOf(ask, DEMANDS, ids), { [formCode]: newFieldValue }),
  ),
  'Api/demand/addDemandFollowUpRecord': lookup<{ demandId: Code; followUpContent: string }>(
    '新增成功',
    async ({ demandId, followUpContent }, ask) =>
      findNew(await ask.rows('get', `Api/demand/${demandId}/queryDemandFollowUpRecord`), ask, { followUpContent }),
  ),
  /** Toggles a step. `followUpState` is its state before: pages know it, but do not send it. */
  'Api/demand/{demandId}/{id}/editDemandFollowUpRecord': lookup<{ demandId: Code; id: Code; followUpState?: Code }>(
    '修改成功',
    async ({ demandId, id, followUpState }, ask) => {
      // A toggle has worked if the state differs from the one before: 0 before and 1 now is true,
      // 0 and still 0 is false. If the steps cannot be read, the answer is `undefined`.
      const steps = await ask.rows('get', `Api/demand/${demandId}/queryDemandFollowUpRecord`)
      return steps?.some((step) => same(step.id, id) && !same(step.followUpState, followUpState))
    },
  ),

  'Api/routineFollowUpRecord/save': lookup<Row>('新增成功', async ({ followContent, customerId }, ask) => {
    // There is no search text here, so the new record has to be among the first ten rows to be
    // found.
    const found = await ask.rows('json', 'Api/routineFollowUpRecord/queryPage', { page: 1, rows: 10 })
    return findNew(found, ask, { followContent, customerId })
  }),

  'Api/workReport/save': lookup<Row>('提交成功', async ({ reportDate, workSummary }, ask) => {
    // Each day is an object whose values are lists of reports. They are flattened into one list in
    // the server's order, of which the first five are used.
    const days = await ask.get<Record<string, Row[]>[]>('Api/workReport/queryListForApp', { listType: WRITTEN_REPORTS })
    const latest = days?.flatMap((day) => Object.values(day).flat()).slice(0, 5) ?? []
    // Loads these reports in full and at the same time, because the date and the summary are
    // compared with the complete records. The limit of five keeps the number of requests small.
    const reports = await Promise.all(latest.map(({ id }) => recordOf(ask, WORK_REPORTS, id)))
    return findNew(
      reports.filter((report) => report !== undefined),
      ask,
      { reportDate, workSummary },
    )
  }),
  /** Changes the state of items. */
  'Api/workReport/editWorkReportContent': lookup<{ id: Code; workReportContentList: Changed[] }>(
    '状态已变更',
    async ({ id, workReportContentList }, ask) =>
      contains(await recordOf(ask, WORK_REPORTS, id), {
        workReportContentList: workReportContentList.map(({ id: reportContentId, ...item }) => ({
          reportContentId,
          ...item,
        })),
      }),
  ),
  'Api/workReport/reviewWorkReport': onceOnly<{ id: Code }>('批阅成功', async ({ id }, ask) =>
    same((await recordOf(ask, WORK_REPORTS, id))?.reportState, 1),
  ),
  'Api/workReport/delete': onceOnly<{ ids: Code[] }>(
    '删除成功',
    async ({ ids }, ask) => !(await recordOf(ask, WORK_REPORTS, ids)),
  ),

  'Api/signIn/save': lookup<Row>('打卡成功', async ({ customerId, arriveLocation }, ask) => {
    const visit = await ask.get('Api/signIn/findNewFinishSignIn')
    // Returns the id of the visit, which then stands in for the data of the lost reply. `contains`
    // is false without a visit, so `visit!` is read only when there is one.
    return contains(visit, { customerId, arriveLocation }) && visit!.id
  }),
  'Api/signIn/operateLeave': onceOnly<Visit>('打卡成功', async ({ id, leaveLocation }, ask) =>
    contains(await visitOf(ask, id), { leaveLocation }),
  ),
  'Api/signIn/edit': lookup<Visit>('更新成功', async (sent, ask) => contains(await visitOf(ask, sent.id), sent)),

  'Api/ordermanagementInfo/insert': tradeLookup(
    'Api/ordermanagementInfo/queryCustomerList',
    { orderState: [ORDER_STATE.waiting] },
    'infoDetailedList',
    'orderDetailed',
  ),
  'Api/ordermanagementOutstock/insert': tradeLookup(
    'Api/ordermanagementOutstock/querySupplierList',
    { shipmentState: [SHIPMENT_STATE.waiting] },
    'outstockDetailedList',
    'deliveryDetailed',
  ),
  'Api/ordermanagementPrice/insertSpecialCasePrice': newPrice('specialCasePriceList'),
  'Api/ordermanagementPrice/insertDiscountPrice': newPrice('discountPriceList'),
  'Api/ordermanagementShowPrice/send': onceOnly<{ id: Code }>('发送成功', async ({ id }, ask) => {
    // Reads the quotations without a product, because the request has only the id. One that is not
    // among these 100 rows counts as not sent.
    const rows = await quotations(ask, {})
    return rows?.some((row) => same(row.id, id) && row.offerState === SHOW_TYPES[1])
  }),

  'Api/comment/save': lookup<Row>('发送成功', async ({ commentContent, bizAttachmentVoList, ...about }, ask) =>
    findNew(await comments(ask, about), ask, { commentContent, bizAttachmentList: bizAttachmentVoList }),
  ),
  /** `businessCode` and `businessId` identify the discussion: pages know them, but do not send them. */
  'Api/comment/deleteComment': onceOnly<Row>('删除成功', async ({ id, ...about }, ask) => {
    // Without a `businessCode` the discussion cannot be read. `found` is then `undefined`, and so
    // is the answer, instead of a claim that the comment is gone.
    const found = about.businessCode ? await comments(ask, about) : undefined
    return found && !found.some((comment) => same(comment.id, id))
  }),
  /** Notices to others leave no trace that their sender could read. */
  'Api/comment/sendMessage': lookup(DONE, () => undefined),
}
