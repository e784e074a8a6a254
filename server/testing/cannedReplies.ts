/**
 * Complete server replies for tests and for developing pages without a server; not part of the app. All keys are in the
 * server's order, and missing values are null.
 */
import type { FieldRight } from '@/shared/fieldConf'
import type { ReplyData } from '.'

/**
 * Wraps data in the envelope that the replies have in common.
 */
const reply = (data: ReplyData) => ({ code: 200, msg: '恭喜你，操作成功', data })

/** Returns a record with these keys, separated by blanks. */
const record = (keys: string, values: object): ReplyData => ({
  ...Object.fromEntries(keys.split(/\s+/).map((key) => [key, null])),
  ...values,
})
/**
 * Spliced into the key lists below. A key's place in such a list decides its place in the reply,
 * because `record` first sets all keys to null and then overwrites them where they stand; keys
 * that are not in the list go to the end.
 */
const AUDIT = 'createTime createUser updateTime updateUser state'
const IN_FORCE = { state: '1' }

/** Ids have 32 digits. */
const hex = (n: number) => ((n * 0x9e3779b1) % 0x100000000).toString(16).padStart(8, '0').repeat(4)
/**
 * The address depends on the number alone, so a user has the same portrait in every reply.
 */
const portrait = (n: number) => `https://velmor.example/avatar/${hex(n)}.png`
/**
 * `hex(1)` is `9e3779b1` four times. Equal numbers give equal ids, which is how the replies refer
 * to the same firm, field or node without storing ids.
 */
const [OWN_FIRM, SECOND_FIRM, THIRD_FIRM] = [hex(1), hex(2), hex(3)]

// Fields

const FIELD = `id approvalId category type label placeholder required options select editFields updateFields format
  withAdded addedLabel addedPlaceholder addedValue precision unit mode value accKey ${AUDIT} isRelCondition
  businessCode orderNum`
/**
 * What a field has unless its draft says otherwise.
 */
const PLAIN = { category: 'FIELD', required: '0', isRelCondition: '0' }

/**
 * Marks a file field that has files. In `temp`, the files themselves are in `bizAttachmentList`,
 * tied to the field by `fieldCode`.
 */
const HAS_FILES = '123'
const NUMBER = { placeholder: '请输入数字', unit: '' }
/**
 * The options are one text, separated by commas.
 */
const CHOICES = { placeholder: '请输入', select: '选项1,选项2,选项3' }
/**
 * Must be spread after `PLAIN`, whose `isRelCondition` it replaces.
 */
const CONDITION = { isRelCondition: '1' }

/**
 * `more` holds further keys of the field, and replaces defaults of the same name.
 */
type Draft = [type: number, label: string, value: string | null, more?: object]

/**
 * Shared by all calls of `answers`, so ids follow the order in which the constants are built: the
 * nine fields of `temp` take `hex(2000)` to `hex(2008)`, the six of `opened` continue with
 * `hex(2009)`. A field added in between shifts all later ids.
 */
let answered = 0
/** The fields of an approval. */
const answers = (approvalId: string, accKey: string, drafts: Draft[]) =>
  drafts.map(([type, label, value, more], orderNum) => {
    const id = hex(2000 + answered++)
    const given = { id, approvalId, type: String(type), label, value, accKey, orderNum }
    // Later spreads win: `required: null` in a draft replaces the '0' of `PLAIN`.
    return record(FIELD, { ...PLAIN, ...IN_FORCE, ...given, ...more })
  })

/** The fields of a template. */
const templateForm = (...drafts: object[]) =>
  drafts.map((more, i) => record(`${FIELD} workflowConfigId parentId`, { ...PLAIN, id: hex(50 + i), ...more }))

// Flow

const FLOW = `id approvalId type approvalType approvalWay status conditionGroups overApprovalFlag users userIds
  columeAuthorities nextFlows prevFlows userList nexts prevs priority accKey ${AUDIT} roleId choseType choseRange isUse
  approvalOrder allowChoseCopier userAuthorityList`
const FLOW_USER = `id flowId userId nickname portraitUrl approvalId isRead status ${AUDIT} type forwardedPerson
  approvalOrder userOrder`
const RIGHT = `id flowId authority fieldId accKey ${AUDIT}`

/** A node of an active approval. Its rights have an order of their own. */
function node(approvalId: string, fields: ReplyData[], order: number, status: string, users: Record<number, string>) {
  // The id follows from the order alone: the second node is `hex(402)`. The rights run backwards
  // through the fields, so the first right belongs to the last field. `toReversed` copies the
  // list, which matters because all nodes of an approval share it.
  const id = hex(400 + order)
  // In `temp`, the nodes with status '3' and '2' get the right 'W' and the last one, with status
  // '1', gets 'R'.
  const authority: FieldRight = status === '1' ? 'R' : 'W'
  // The first node is the launcher's. Its `approvalType`, `approvalWay` and `overApprovalFlag`
  // stay null, since only the other nodes decide.
  return record(FLOW, {
    id,
    approvalId,
    ...(order === 1
      ? { type: 'FQR' }
      : { type: 'SPR', approvalType: 'AP290001', approvalWay: 'AND', overApprovalFlag: '1' }),
    status,
    userIds: Object.keys(users).join(),
    columeAuthorities: fields
      .toReversed()
      .map(({ id: fieldId }, i) => record(RIGHT, { id: hex(700 + i), flowId: id, authority, fieldId, ...IN_FORCE })),
    accKey: OWN_FIRM,
    approvalOrder: order,
    userAuthorityList: Object.entries(users).map(([key, nickname]) => {
      // Object keys are texts, but the reply has numeric user ids. Such keys are listed in
      // ascending order, however the object was written.
      const userId = Number(key)
      const user = { id: hex(500 + userId), userId, nickname, portraitUrl: portrait(userId) }
      return record(FLOW_USER, { ...user, flowId: id, approvalId, status })
    }),
  })
}

/**
 * Used for active approvals and for templates alike; keys that only one of them has are null in
 * the other.
 */
const APPROVAL = `id accKey approvalName approvalCode belongGroup createTime status createUser updateTime updateUser
  businessId state source authorities fields flows bizAttachmentList businessData`
/**
 * Spread first, so that an approval or a template can replace these values.
 */
const COMMON = { belongGroup: hex(10), createTime: '2019-06-05 12:49:19', ...IN_FORCE }

// An active approval with a field of each kind

const ATTACHMENT = `id accKey businessCode businessId fieldCode attachmentType dicKey dicValue sort ${AUDIT} businessIdStr`
/**
 * Only the name's length and ending count: `BUG.xls` gives `hex(7)` with `.xls`. Two names of the
 * same length and ending would share an address.
 */
const address = (file: string) =>
  `https://velmor.example/velmor_1021_${hex(file.length)}${file.slice(file.lastIndexOf('.'))}?Expires=1559800000&OSSAccessKeyId=VELMORSAMPLE0001&Signature=c2FtcGxlc2lnbmF0dXJlMDAwMQ%3D%3D`

/**
 * One id for the approval, its fields and its nodes, so that they refer to each other.
 */
const underWay = hex(20)
/**
 * The order matters: `temp` ties its two files to the entries at index 6 and 7, the file field and
 * the image field. A field inserted before them would move the files to the wrong fields.
 */
const everyKind = answers(underWay, OWN_FIRM, [
  [1, '单行输入框', 'A2A2A2A2', { placeholder: '请输入' }],
  [2, '多行输入框', 'A2A2A2A2', { placeholder: '请输入' }],
  [3, '下拉', '选项1', { ...CHOICES, required: '1' }],
  [4, '地址', '天津市天津市蓟州区,100200160001,2288', { format: 'prov-city-dist', withAdded: '1', addedLabel: '' }],
  [5, '日期', '06-05', { format: 'MM-dd' }],
  [8, '数字', '1', { ...NUMBER, required: '1', precision: 0 }],
  [6, '附件', HAS_FILES],
  [7, '图片', HAS_FILES],
  [1000, '关联业务', '启明照明', { required: null, businessCode: '1003' }],
])
/**
 * What both files of `temp` have in common; `businessId` equals that of the approval.
 */
const business = { accKey: OWN_FIRM, businessCode: '1021', businessId: 1261 }

/** From before approvals had numbers, and without the id of its template. */
export const temp = reply(
  record(APPROVAL, {
    ...COMMON,
    id: underWay,
    accKey: OWN_FIRM,
    approvalName: '包含所有控件',
    status: '2',
    createUser: 265,
    updateTime: '',
    businessId: 1261,
    source: 'CUSTOMER',
    fields: everyKind,
    flows: [
      node(underWay, everyKind, 1, '3', { 265: '温岚' }),
      node(underWay, everyKind, 2, '2', { 147: '方屿', 154: '梁栖', 155: '姜野' }),
      node(underWay, everyKind, 3, '1', { 163: '宋汀', 181: '许诺言' }),
    ],
    bizAttachmentList: [
      { id: 2342, fieldCode: everyKind[6].id, dicKey: address('BUG.xls'), dicValue: 'BUG.xls (14 kb)', sort: 1 },
      { id: 2343, fieldCode: everyKind[7].id, dicKey: address('1.png'), dicValue: '', sort: 2 },
    ].map((file) => record(ATTACHMENT, { ...business, ...IN_FORCE, ...file })),
    businessData: [],
  }),
)

// Lists

const ITEM = `approvalId flowId userId userName portraitUrl approvalName approvalTitle fields startTime updateTime status
  statusName approvalFlows`
/**
 * The node's id lies 1000 above the approval's number: 30 gives `hex(1030)`. `values` is spread
 * last and must supply the user's name, the approval's name and the start time, which would
 * otherwise be null.
 */
const item = (n: number, accKey: string, userId: number, approver: string, drafts: Draft[], values: object) =>
  record(ITEM, {
    approvalId: hex(n),
    flowId: hex(n + 1000),
    userId,
    portraitUrl: portrait(userId),
    fields: answers(hex(n), accKey, drafts),
    updateTime: '',
    status: '2',
    statusName: `${approver}审批中`,
    ...values,
  })

/**
 * Its number, 30, lies below those of `approvalList`, which start at 40, so the ids of the
 * approvals differ.
 */
const opened = item(
  30,
  OWN_FIRM,
  265,
  '方屿',
  [
    [1, '需求编号', 'A', { required: '1' }],
    [2, '需求描述', 'A'],
    [3, '优先级', '选项1', CHOICES],
    [7, '原型图', HAS_FILES],
    [6, '截图', HAS_FILES],
    [6, '附件', HAS_FILES],
  ],
  { userName: '温岚', approvalName: 'AAAAA', startTime: '2019-06-05 11:20:08' },
)
/** The parameters with which a list opens an approval. */
export const paramsData = {
  id: opened.approvalId,
  data: opened,
  pageTitle: `${opened.userName}提交的${opened.approvalName}`,
}

/**
 * Each entry is a name followed by its fields. The values include several forms of "nothing
 * entered": an empty text, null, and ',,' for an address without any part. The eight equal entries
 * at the end only make the list longer.
 */
const listed: [name: string, ...fields: Draft[]][] = [
  [
    '所有控件',
    [1, '单行', 'A'],
    [2, '多行', ''],
    [3, '选项', '选项1', CHOICES],
    [4, '地址', ',,', { format: 'prov-city', withAdded: '1' }],
    [5, '日期', '2019-06-04', { format: 'yyyy-MM-dd' }],
    [6, '附件', HAS_FILES],
    [7, '图片', null],
    [8, '数字', '12', NUMBER],
    [1000, '联系人', '', { businessCode: '1013' }],
  ],
  [
    '条件审批',
    [1, '事由', 'A'],
    [3, '类别', '选项2', { ...CHOICES, ...CONDITION }],
    [8, '金额', '2.9999', { ...NUMBER, ...CONDITION }],
    [2, '说明', null],
  ],
  [
    '出差',
    [4, '目的地', '天津市,1002,', { format: 'prov', withAdded: '0' }],
    [5, '出发', '06-05', { format: 'MM-dd' }],
    [8, '天数', '3', NUMBER],
    [2, '事由', 'A'],
    [6, '附件', ''],
  ],
  [
    '采购',
    [1, '物品', 'A'],
    [8, '数量', '1', NUMBER],
    [3, '类别', '选项1', CHOICES],
    [2, '用途', 'A'],
    [7, '图片', HAS_FILES],
  ],
  ['选择', [3, '选项', '选项3', CHOICES]],
  ...Array.from({ length: 8 }, (): [string, Draft] => ['1111', [2, '1111', '1111']]),
]
/** Only the entries, without paging data. */
export const approvalList = reply(
  listed.map(([approvalName, ...fields], i) => {
    // Each entry is a day older than the one before, from the 20th down to the 8th for 13 entries.
    // The day needs two digits, so 8 becomes `08`.
    const startTime = `2019-06-${String(20 - i).padStart(2, '0')} 09:30:00`
    // The same person launches and decides, so the name also appears in the status text.
    return item(40 + i, SECOND_FIRM, 270, '岑远', fields, { userName: '岑远', approvalName, startTime })
  }),
)

// Users

const ROLE = '超级管理员'
const USER = `id externalId accKey account nickname roleId roleName email phone source lastLoginTime portraitUrl
  isRoleType participatorType ${AUDIT} authRole belongDepts`
/**
 * The list of keys is a parameter, since `localUser` and `firm` have different ones. `nickname`
 * also serves as the account name. The portrait and the role stay those of 147 unless `values`
 * replaces them, even if it sets another id.
 */
const user = (keys: string, nickname: string, values: object) =>
  record(keys, {
    id: 147,
    accKey: OWN_FIRM,
    account: nickname,
    nickname,
    roleId: 147,
    roleName: ROLE,
    lastLoginTime: '2019-06-05 09:01:27',
    portraitUrl: portrait(147),
    isRoleType: '1',
    ...IN_FORCE,
    ...values,
  })

const DEPT = `id accKey deptName deptCode parentId chargeUser createUser createTime updateUser updateTime state children
  menberNum chargeUserName level`
/**
 * A negative `parentId` marks the top department: 244 with -1 has level 1, 368 below it has level
 * 2. Deeper levels are not told apart. `chargeUser` may be null, and `chargeUserName` is null for
 * every department.
 */
const dept = (id: number, parentId: number, deptName: string, chargeUser: number | null) =>
  record(DEPT, {
    id,
    accKey: OWN_FIRM,
    deptName,
    deptCode: `${hex(id).slice(0, 8)}-4a1c-4b2d-8c3e-${hex(id).slice(0, 12)}`,
    parentId,
    chargeUser,
    createUser: 147,
    createTime: '2019-03-11 10:12:40',
    ...IN_FORCE,
    menberNum: 0,
    level: parentId < 0 ? 1 : 2,
  })

const AUTH_ROLE = `id accKey roleName showName dataAuthType dayReportEnable weekReportEnable monthReportEnable isRoleType
  ${AUDIT} sort menuList roleDataList`
/**
 * Without `state`, which is added by `IN_FORCE` where the role is used.
 */
const role = { id: 147, accKey: OWN_FIRM, roleName: ROLE, showName: ROLE, dataAuthType: '2', isRoleType: '1' }
/**
 * The first department is the parent of the other two, so its id must match their `parentId`. The
 * last one has nobody in charge.
 */
export const localUser = user(USER, '方屿', {
  authRole: record(AUTH_ROLE, { ...role, ...IN_FORCE }),
  belongDepts: [dept(244, -1, '总经办', 147), dept(368, 244, '研发部', 154), dept(372, 244, '市场部', null)],
})

// Templates

const CONDITIONS = `id groupType groupDescription flowId flowConditions accKey ${AUDIT}`

/** A template with two nodes: its creator launches, the second one decides. `more` are additional keys of nodes. */
function template(
  accKey: string,
  createUser: number,
  approvalName: string,
  fields: ReplyData[],
  [first, second]: object[],
  more = '',
) {
  // Also the creation time of both nodes, while the template's own creation time comes from
  // `COMMON` and is earlier.
  const updateTime = '2019-06-05 14:02:51'
  // The rights have no ids of their own here; `id` and `flowId` stay null. The first node gets 'W'
  // for every field, the second 'R'.
  const rights = (authority: FieldRight) =>
    fields.map(({ id: fieldId }) => record(`${RIGHT} parentId`, { authority, fieldId }))
  const created = { accKey, createTime: updateTime, createUser }
  // The first node leads to the second through `nextFlows`, so `hex(60)` must be the same in both
  // places. `first` and `second` are spread last and can replace any key of their node. The
  // template's id is made from its creator's number, so two templates of one user would share it.
  return record(APPROVAL, {
    ...COMMON,
    id: hex(createUser),
    accKey,
    approvalName,
    createUser,
    updateTime,
    updateUser: createUser,
    authorities: [],
    fields,
    flows: [
      record(FLOW + more, {
        ...created,
        id: '1',
        type: 'FQR',
        users: [createUser],
        columeAuthorities: rights('W'),
        nextFlows: [hex(60)],
        approvalOrder: 1,
        ...first,
      }),
      record(FLOW + more, {
        ...created,
        id: hex(60),
        type: 'SPR',
        conditionGroups: record(CONDITIONS, { groupType: 'AND', flowConditions: [] }),
        overApprovalFlag: '1',
        columeAuthorities: rights('R'),
        prevFlows: [],
        priority: 1,
        approvalOrder: 2,
        ...second,
      }),
    ],
  })
}

/**
 * The empty object leaves the first node as `template` builds it.
 */
export const createWorkFlowData = reply(
  template(SECOND_FIRM, 270, '附件显示测试', templateForm({ type: '6', label: '附件' }, { type: '7', label: '图片' }), [
    {},
    { approvalType: 'AP290004', approvalWay: 'AND', choseType: 'MUlTI', choseRange: 'ALL' },
  ]),
)

// A template that creates a customer, and the fields of customers

/** Newer servers send more keys. */
const NEWER_USER = `${USER.replace('source', 'source accType').replace('state', 'state invitationCodeNum taskCount')}
  workflowLinkNodeForUserList`
/**
 * `replace` changes only the first match, so in `NEWER_USER` the added keys stand directly behind
 * `source` and `state`, and the rest keeps its order.
 */
const firm = user(NEWER_USER, '晴川电子', { id: 409, accKey: THIRD_FIRM, accType: '1', taskCount: 0 })
/**
 * The category replaces the 'FIELD' of `PLAIN`: this entry stands for a whole group of fields, not
 * a single one.
 */
const [suite] = templateForm({ category: 'COMPONENT', type: '1003', label: '客户', mode: 'ADD', editFields: [] })
/**
 * `oldId` is not among the listed keys, so it comes last. The blank before `title` is needed: the
 * text is appended directly to `FLOW`, whose last key would otherwise merge with it. Only the
 * second node sets a title, so the first one has null.
 */
const creation = template(
  THIRD_FIRM,
  409,
  '业务套件(新增)',
  [{ ...suite, required: null, oldId: null }],
  [{ userList: [firm] }, { approvalType: 'AP290005', title: "<span class='name'>审批人</span>" }],
  ' title',
)
/**
 * `fromCache` stands beside `code` and `data`, not within the data.
 */
export const componentOriginData = { ...reply({ ...creation, fieldsData: null }), fromCache: false }
/**
 * A second name for the same object, not a copy: a test that changes one changes both.
 */
export const origin = componentOriginData

const CONF = `fieldId fieldType tableCode formCode fieldName fieldWidth ifShow showSort ifFilter filterSort ifEnabled
  ifFrequentlyUsed ifRequired isAllowCustom isShowField isDetailField isFilterField apiRest inputPrompt decimalPointNum
  sort dictionaryList`
const RARE = { ifFrequentlyUsed: '0' }
/**
 * Includes `RARE`, so a field with `SYSTEM` needs only this one.
 */
const SYSTEM = { ...RARE, isAllowCustom: '0' }
const REQUIRED = { ifRequired: '1' }
const PEOPLE = { apiRest: '/Api/user/queryDropDownList' }
/**
 * The key consists of 1003, the number and the position, counted from 1 with four digits: 'LED',
 * the fourth industry, gets 100300010004. A text inserted before others changes their keys.
 */
const dictionary = (number: string, ...texts: string[]) => ({
  dictionaryList: texts.map((dicValue, i) => ({ dicKey: `1003${number}${String(i + 1).padStart(4, '0')}`, dicValue })),
})

/**
 * The flags are the keys of `CONF` that start with "if" or "is", so a flag added there is on by
 * itself; `inputPrompt` doesn't match. `ifRequired` is then turned off again, and `more` has the
 * last word. `tableCode` equals `formCode` unless `more` names another, as for `chargeUser`, whose
 * column is `chargeUserName`.
 */
const conf = (
  fieldId: number,
  fieldType: number,
  formCode: string,
  fieldName: string,
  [showSort, filterSort, sort]: number[],
  decimalPointNum: number | null,
  more?: object,
) =>
  record(CONF, {
    // Most flags are on.
    ...Object.fromEntries(CONF.match(/\bi[fs]\w+/g)!.map((flag) => [flag, '1'])),
    fieldId,
    fieldType: String(fieldType),
    tableCode: formCode,
    formCode,
    fieldName,
    fieldWidth: 100,
    showSort,
    filterSort,
    ifRequired: '0',
    apiRest: '',
    inputPrompt: '',
    decimalPointNum,
    sort,
    ...more,
  })

/**
 * The number must differ from that of `STATES`, or the keys of both lists would coincide.
 */
const INDUSTRIES = dictionary('0001', '电源', '电动工具', '汽车电子', 'LED')
const STATES = dictionary('0002', '初访', '洽谈', '成交', '售后')
/**
 * The three numbers in brackets are independent positions: `chargeUser` has 8 among the columns, 4
 * among the filters and 9 in `sort`. Gaps are allowed, as between 11 and 14 in `showSort`.
 */
export const componentData = {
  ...reply([
    conf(10031002, 1, 'customerName', '公司名称', [1, 1, 1], 0, REQUIRED),
    conf(10032001, 4, 'customerAddressCode', '所在地址', [2, 1, 2], 0, { ifFilter: '0' }),
    conf(10032002, 3, 'customerIndustry', '所属行业', [3, 3, 3], 0, { ...REQUIRED, ...INDUSTRIES }),
    conf(10032003, 3, 'cooperationState', '合作状态', [4, 2, 4], 3, { ...REQUIRED, ...RARE, ...STATES }),
    conf(10032004, 2, 'backgroundSurvey', '背景调查', [5, 5, 5], 3),
    conf(10032005, 8, 'employeeNum', '人员规模', [6, 6, 6], 3),
    conf(10032006, 8, 'developerNum', '研发人员数', [7, 7, 7], 3, RARE),
    conf(10032007, 9, 'chargeUser', '负责人', [8, 4, 9], null, {
      ...SYSTEM,
      ...PEOPLE,
      tableCode: 'chargeUserName',
      isDetailField: '0',
    }),
    conf(10032010, 9, 'initiator', '创建人', [9, 5, 10], null, { ...SYSTEM, ...PEOPLE, tableCode: 'initiatorName' }),
    conf(10032008, 5, 'createTime', '创建时间', [10, 6, 12], null, SYSTEM),
    conf(10033001, 8, 'preFieldAa', '研究人员数', [11, 13, 13], 3, { ...RARE, isFilterField: '0' }),
    conf(10033002, 1, 'preFieldAb', '客户名称', [14, 14, 14], null, {
      ...REQUIRED,
      fieldWidth: null,
      inputPrompt: '12',
    }),
  ]),
  fromCache: false,
}
