/**
 * Complete server replies for tests and for developing pages without a server; not part of the app. All keys are in the
 * server's order, and missing values are null.
 */
import type { FieldConf, FieldRight } from '@/shared/fieldConf'
import type { ReplyData } from '.'

const reply = (data: ReplyData) => ({ code: 200, msg: '恭喜你，操作成功', data })

/** Ids have 32 digits. */
const hex = (n: number) => ((n * 0x9e3779b1) % 0x100000000).toString(16).padStart(8, '0').repeat(4)
const portrait = (n: number) => `https://velmor.example/avatar/${hex(n)}.png`
const [OWN_FIRM, SECOND_FIRM, THIRD_FIRM] = [hex(1), hex(2), hex(3)]

const AUDIT = { createTime: null, createUser: null, updateTime: null, updateUser: null, state: null }
const IN_FORCE = { ...AUDIT, state: '1' }

// Fields

const FIELD = {
  id: '',
  approvalId: null,
  category: 'FIELD',
  type: '1',
  label: '',
  placeholder: null,
  required: '0',
  options: null,
  select: null,
  editFields: null,
  updateFields: null,
  format: null,
  withAdded: null,
  addedLabel: null,
  addedPlaceholder: null,
  addedValue: null,
  precision: null,
  unit: null,
  mode: null,
  value: null,
  accKey: null,
  ...AUDIT,
  isRelCondition: '0',
  businessCode: null,
  orderNum: null,
}

const HAS_FILES = '123'
const NUMBER = { placeholder: '请输入数字', unit: '' }
const CHOICES = { placeholder: '请输入', select: '选项1,选项2,选项3' }

type Draft = [type: number, label: string, value: string | null, more?: object]

let answered = 0
/** The fields of an approval. */
const answers = (approvalId: string, accKey: string, drafts: Draft[]) =>
  drafts.map(([type, label, value, more], orderNum) => ({
    ...FIELD,
    id: hex(2000 + answered++),
    approvalId,
    type: String(type),
    label,
    value,
    accKey,
    ...IN_FORCE,
    orderNum,
    ...more,
  }))

/** The fields of a template. */
const templateForm = (...drafts: object[]) =>
  drafts.map((more, i) => ({ ...FIELD, id: hex(50 + i), workflowConfigId: null, parentId: null, ...more }))
type Fields = { id: string }[]

// Flow

const FLOW = {
  id: '',
  approvalId: null,
  type: 'SPR',
  approvalType: null,
  approvalWay: null,
  status: null,
  conditionGroups: null,
  overApprovalFlag: null,
  users: null,
  userIds: null,
  columeAuthorities: null,
  nextFlows: null,
  prevFlows: null,
  userList: null,
  nexts: null,
  prevs: null,
  priority: null,
  accKey: null,
  ...AUDIT,
  roleId: null,
  choseType: null,
  choseRange: null,
  isUse: null,
  approvalOrder: 0,
  allowChoseCopier: null,
  userAuthorityList: null,
}

const rights = (authority: FieldRight, fields: Fields, flowId: string | null = null) =>
  fields.map(({ id: fieldId }, i) => ({
    id: flowId && hex(700 + i),
    flowId,
    authority,
    fieldId,
    accKey: null,
    ...(flowId ? IN_FORCE : { ...AUDIT, parentId: null }),
  }))

/** A node of an active approval. Its rights have an order of their own. */
function node(
  approvalId: string,
  fields: Fields,
  approvalOrder: number,
  authority: FieldRight,
  status: string,
  people: [number, string][],
  more: object,
) {
  const id = hex(400 + approvalOrder)
  return {
    ...FLOW,
    id,
    approvalId,
    status,
    userIds: people.map(([userId]) => userId).join(),
    columeAuthorities: rights(authority, [...fields].reverse(), id),
    accKey: OWN_FIRM,
    approvalOrder,
    ...more,
    userAuthorityList: people.map(([userId, nickname]) => ({
      id: hex(500 + userId),
      flowId: id,
      userId,
      nickname,
      portraitUrl: portrait(userId),
      approvalId,
      isRead: null,
      status,
      ...AUDIT,
      type: null,
      forwardedPerson: null,
      approvalOrder: null,
      userOrder: null,
    })),
  }
}

const CONDITIONS = {
  id: null,
  groupType: 'AND',
  groupDescription: null,
  flowId: null,
  flowConditions: [],
  accKey: null,
  ...AUDIT,
}

const APPROVAL = {
  id: '',
  accKey: '',
  approvalName: '',
  approvalCode: null,
  belongGroup: hex(10),
  createTime: '2019-06-05 12:49:19',
  status: null,
  createUser: 0,
  updateTime: '',
  updateUser: null,
  businessId: null,
  state: '1',
  source: null,
  authorities: null,
}

// An active approval with a field of each kind

const address = (file: string) =>
  `https://velmor.example/velmor_1021_${hex(file.length)}${file.slice(file.lastIndexOf('.'))}?Expires=1559800000&OSSAccessKeyId=VELMORSAMPLE0001&Signature=c2FtcGxlc2lnbmF0dXJlMDAwMQ%3D%3D`
const attachment = (id: number, fieldCode: string, file: string, dicValue: string, sort: number) => ({
  id,
  accKey: OWN_FIRM,
  businessCode: '1021',
  businessId: 1261,
  fieldCode,
  attachmentType: null,
  dicKey: address(file),
  dicValue,
  sort,
  ...IN_FORCE,
  businessIdStr: null,
})

const underWay = hex(20)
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
const DECIDES = { approvalType: 'AP290001', approvalWay: 'AND', overApprovalFlag: '1' }

/** From before approvals had numbers, and without the id of its template. */
export const temp = reply({
  ...APPROVAL,
  id: underWay,
  accKey: OWN_FIRM,
  approvalName: '包含所有控件',
  status: '2',
  createUser: 265,
  businessId: 1261,
  source: 'CUSTOMER',
  fields: everyKind,
  flows: [
    node(underWay, everyKind, 1, 'W', '3', [[265, '温岚']], { type: 'FQR' }),
    node(
      underWay,
      everyKind,
      2,
      'W',
      '2',
      [
        [147, '方屿'],
        [154, '梁栖'],
        [155, '姜野'],
      ],
      DECIDES,
    ),
    node(
      underWay,
      everyKind,
      3,
      'R',
      '1',
      [
        [163, '宋汀'],
        [181, '许诺言'],
      ],
      DECIDES,
    ),
  ],
  bizAttachmentList: [
    attachment(2342, everyKind[6].id, 'BUG.xls', 'BUG.xls (14 kb)', 1),
    attachment(2343, everyKind[7].id, '1.png', '', 2),
  ],
  businessData: [],
})

// Lists

const item = (
  n: number,
  accKey: string,
  [userId, userName]: [number, string],
  statusName: string,
  approvalName: string,
  startTime: string,
  drafts: Draft[],
) => ({
  approvalId: hex(n),
  flowId: hex(n + 1000),
  userId,
  userName,
  portraitUrl: portrait(userId),
  approvalName,
  approvalTitle: null,
  fields: answers(hex(n), accKey, drafts),
  startTime,
  updateTime: '',
  status: '2',
  statusName: `${statusName}审批中`,
  approvalFlows: null,
})

const opened = item(30, OWN_FIRM, [265, '温岚'], '方屿', 'AAAAA', '2019-06-05 11:20:08', [
  [1, '需求编号', 'A', { required: '1' }],
  [2, '需求描述', 'A'],
  [3, '优先级', '选项1', CHOICES],
  [7, '原型图', HAS_FILES],
  [6, '截图', HAS_FILES],
  [6, '附件', HAS_FILES],
])
/** The parameters with which a list opens an approval. */
export const paramsData = {
  id: opened.approvalId,
  data: opened,
  pageTitle: `${opened.userName}提交的${opened.approvalName}`,
}

const LINES: Draft[] = [[2, '1111', '1111']]
const listed: [name: string, fields: Draft[]][] = [
  [
    '所有控件',
    [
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
  ],
  [
    '条件审批',
    [
      [1, '事由', 'A'],
      [3, '类别', '选项2', { ...CHOICES, isRelCondition: '1' }],
      [8, '金额', '2.9999', { ...NUMBER, isRelCondition: '1' }],
      [2, '说明', null],
    ],
  ],
  [
    '出差',
    [
      [4, '目的地', '天津市,1002,', { format: 'prov', withAdded: '0' }],
      [5, '出发', '06-05', { format: 'MM-dd' }],
      [8, '天数', '3', NUMBER],
      [2, '事由', 'A'],
      [6, '附件', ''],
    ],
  ],
  [
    '采购',
    [
      [1, '物品', 'A'],
      [8, '数量', '1', NUMBER],
      [3, '类别', '选项1', CHOICES],
      [2, '用途', 'A'],
      [7, '图片', HAS_FILES],
    ],
  ],
  ['选择', [[3, '选项', '选项3', CHOICES]]],
  ...Array.from({ length: 8 }, (): [string, Draft[]] => ['1111', LINES]),
]
/** Only the entries, without paging data. */
export const approvalListReply = reply(
  listed.map(([name, fields], i) =>
    item(
      40 + i,
      SECOND_FIRM,
      [270, '岑远'],
      '岑远',
      name,
      `2019-06-${String(20 - i).padStart(2, '0')} 09:30:00`,
      fields,
    ),
  ),
)

// Templates

const template = (
  accKey: string,
  approvalName: string,
  createUser: number,
  fields: Fields,
  flows: object[],
  more = {},
) => ({
  ...APPROVAL,
  id: hex(createUser),
  accKey,
  approvalName,
  createUser,
  updateTime: '2019-06-05 14:02:51',
  updateUser: createUser,
  authorities: [],
  fields,
  flows,
  bizAttachmentList: null,
  businessData: null,
  ...more,
})
/** The two nodes of a template; the second one decides. */
const templateFlow = (accKey: string, createUser: number, fields: Fields, first: object, second: object) => {
  const common = { accKey, createTime: '2019-06-05 14:02:51', createUser }
  return [
    {
      ...FLOW,
      ...common,
      id: '1',
      type: 'FQR',
      users: [createUser],
      nextFlows: [hex(60)],
      columeAuthorities: rights('W', fields),
      approvalOrder: 1,
      ...first,
    },
    {
      ...FLOW,
      ...common,
      id: hex(60),
      conditionGroups: CONDITIONS,
      overApprovalFlag: '1',
      prevFlows: [],
      priority: 1,
      columeAuthorities: rights('R', fields),
      approvalOrder: 2,
      ...second,
    },
  ]
}

const attached = templateForm({ type: '6', label: '附件' }, { type: '7', label: '图片' })
export const createWorkFlowData = reply(
  template(
    SECOND_FIRM,
    '附件显示测试',
    270,
    attached,
    templateFlow(
      SECOND_FIRM,
      270,
      attached,
      {},
      { approvalType: 'AP290004', approvalWay: 'AND', choseType: 'MUlTI', choseRange: 'ALL' },
    ),
  ),
)

// Users

const dept = (id: number, parentId: number, deptName: string, chargeUser: number | null) => ({
  id,
  accKey: OWN_FIRM,
  deptName,
  deptCode: `${hex(id).slice(0, 8)}-4a1c-4b2d-8c3e-${hex(id).slice(0, 12)}`,
  parentId,
  chargeUser,
  createUser: 147,
  createTime: '2019-03-11 10:12:40',
  updateUser: null,
  updateTime: null,
  state: '1',
  children: null,
  menberNum: 0,
  chargeUserName: null,
  level: parentId < 0 ? 1 : 2,
})
const ROLE = '超级管理员'
/** Newer servers send more keys. */
const user = (more: object, { kind = {}, counts = {} } = {}) => ({
  id: 147,
  externalId: null,
  accKey: OWN_FIRM,
  account: '方屿',
  nickname: '方屿',
  roleId: 147,
  roleName: ROLE,
  email: null,
  phone: null,
  source: null,
  ...kind,
  lastLoginTime: '2019-06-05 09:01:27',
  portraitUrl: portrait(147),
  isRoleType: '1',
  participatorType: null,
  ...IN_FORCE,
  ...counts,
  authRole: null,
  belongDepts: null,
  ...more,
})
export const localUser = user({
  authRole: {
    id: 147,
    accKey: OWN_FIRM,
    roleName: ROLE,
    showName: ROLE,
    dataAuthType: '2',
    dayReportEnable: null,
    weekReportEnable: null,
    monthReportEnable: null,
    isRoleType: '1',
    ...IN_FORCE,
    sort: null,
    menuList: null,
    roleDataList: null,
  },
  belongDepts: [dept(244, -1, '总经办', 147), dept(368, 244, '研发部', 154), dept(372, 244, '市场部', null)],
})

const firm = user(
  { id: 409, accKey: THIRD_FIRM, account: '晴川电子', nickname: '晴川电子', workflowLinkNodeForUserList: null },
  { kind: { accType: '1' }, counts: { invitationCodeNum: null, taskCount: 0 } },
)

// A template that creates a customer, and the fields of customers

const suite = templateForm({
  category: 'COMPONENT',
  type: '1003',
  label: '客户',
  mode: 'ADD',
  editFields: [],
  required: null,
  oldId: null,
})
export const componentOriginData = {
  ...reply(
    template(
      THIRD_FIRM,
      '业务套件(新增)',
      409,
      suite,
      templateFlow(
        THIRD_FIRM,
        409,
        suite,
        { userList: [firm], title: null },
        { approvalType: 'AP290005', title: "<span class='name'>审批人</span>" },
      ),
      { fieldsData: null },
    ),
  ),
  fromCache: false,
}
export const origin = componentOriginData

type Flag = 'ifFilter' | 'ifFrequentlyUsed' | 'isAllowCustom' | 'isDetailField' | 'isFilterField'
const PEOPLE = '/Api/user/queryDropDownList'
const dictionary = (number: string, ...texts: string[]) =>
  texts.map((dicValue, i) => ({ dicKey: `1003${number}${String(i + 1).padStart(4, '0')}`, dicValue }))

const conf = (
  fieldId: number,
  fieldType: number,
  formCode: string,
  fieldName: string,
  off: Flag[],
  [showSort, filterSort, sort]: number[],
  decimalPointNum: number | null,
  more: Partial<FieldConf> = {},
) => {
  const flag = (name: Flag) => (off.includes(name) ? '0' : '1')
  return {
    fieldId,
    fieldType: String(fieldType),
    tableCode: formCode,
    formCode,
    fieldName,
    fieldWidth: 100,
    ifShow: '1',
    showSort,
    ifFilter: flag('ifFilter'),
    filterSort,
    ifEnabled: '1',
    ifFrequentlyUsed: flag('ifFrequentlyUsed'),
    ifRequired: '0',
    isAllowCustom: flag('isAllowCustom'),
    isShowField: '1',
    isDetailField: flag('isDetailField'),
    isFilterField: flag('isFilterField'),
    apiRest: '',
    inputPrompt: '',
    decimalPointNum,
    sort,
    dictionaryList: null,
    ...more,
  }
}
const REQUIRED = { ifRequired: '1' }

export const componentData = {
  ...reply([
    conf(10031002, 1, 'customerName', '公司名称', [], [1, 1, 1], 0, REQUIRED),
    conf(10032001, 4, 'customerAddressCode', '所在地址', ['ifFilter'], [2, 1, 2], 0),
    conf(10032002, 3, 'customerIndustry', '所属行业', [], [3, 3, 3], 0, {
      ...REQUIRED,
      dictionaryList: dictionary('0001', '电源', '电动工具', '汽车电子', 'LED'),
    }),
    conf(10032003, 3, 'cooperationState', '合作状态', ['ifFrequentlyUsed'], [4, 2, 4], 3, {
      ...REQUIRED,
      dictionaryList: dictionary('0002', '初访', '洽谈', '成交', '售后'),
    }),
    conf(10032004, 2, 'backgroundSurvey', '背景调查', [], [5, 5, 5], 3),
    conf(10032005, 8, 'employeeNum', '人员规模', [], [6, 6, 6], 3),
    conf(10032006, 8, 'developerNum', '研发人员数', ['ifFrequentlyUsed'], [7, 7, 7], 3),
    conf(10032007, 9, 'chargeUser', '负责人', ['ifFrequentlyUsed', 'isAllowCustom', 'isDetailField'], [8, 4, 9], null, {
      tableCode: 'chargeUserName',
      apiRest: PEOPLE,
    }),
    conf(10032010, 9, 'initiator', '创建人', ['ifFrequentlyUsed', 'isAllowCustom'], [9, 5, 10], null, {
      tableCode: 'initiatorName',
      apiRest: PEOPLE,
    }),
    conf(10032008, 5, 'createTime', '创建时间', ['ifFrequentlyUsed', 'isAllowCustom'], [10, 6, 12], null),
    conf(10033001, 8, 'preFieldAa', '研究人员数', ['ifFrequentlyUsed', 'isFilterField'], [11, 13, 13], 3),
    conf(10033002, 1, 'preFieldAb', '客户名称', [], [14, 14, 14], null, {
      ...REQUIRED,
      inputPrompt: '12',
    }),
  ]),
  fromCache: false,
}
