/*
 * Sets up the people of the sample data: two firms with their departments, roles and users, and
 * the id lists from which other samples choose. The compact rows of staff and partners are the
 * common source; `sampleUsers` expands them into users, while `idsOfDept` reads the staff rows
 * directly to fill the rights of restricted fields. Firm keys and department codes are drawn once,
 * when the module loads, whereas users are built anew on each call.
 */
import { AUTHORITY_FOR, FIELD_HIDDEN, FIELD_OPERATION } from '@/shared/fieldConf'
import { FIRM_TYPE } from '@/shared/people'
import { ADMIN_ROLE, type Dept, type Firm, type Role, type User } from '../store/firm'
import { Random } from '../store/random'

export const SAMPLE_PASSWORD = 'velmor1'

/**
 * One generator serves the firm keys and then the department codes, in order of declaration, so a
 * draw inserted above others shifts what they get.
 */
const random = new Random('people')

export const ownFirm: Firm = { accKey: random.hex(32), name: '砚澜屿微电子有限公司', accType: FIRM_TYPE.maker }
export const partnerFirm: Firm = { accKey: random.hex(32), name: '禾岫云电子贸易有限公司', accType: FIRM_TYPE.agent }

const TOP = -1

/**
 * The level is not a real depth: it is 1 without a parent and 2 with any parent. A department
 * placed below 11 would still get level 2.
 */
const dept = (firm: Firm, id: number, deptName: string, parentId = TOP, chargeUser: number | null = null): Dept => ({
  id,
  accKey: firm.accKey,
  deptName,
  deptCode: [8, 4, 4, 4, 12].map((n) => random.hex(n)).join('-'),
  parentId,
  chargeUser,
  level: parentId === TOP ? 1 : 2,
})

export const depts: Dept[] = [
  dept(ownFirm, 10, ownFirm.name),
  dept(ownFirm, 11, '销售部', 10, 104),
  dept(ownFirm, 12, '应用工程部', 10, 107),
  dept(ownFirm, 13, '产品部', 10, 109),
  dept(ownFirm, 14, '运营部', 10, 101),
  dept(partnerFirm, 20, partnerFirm.name),
  dept(partnerFirm, 21, '业务部', 20, 201),
]

const role = (id: number, roleName: string): Role => ({
  id,
  roleName,
  showName: roleName,
  isRoleType: id === ADMIN_ROLE ? '1' : '0',
  sort: id,
})

export const roles: Role[] = [
  role(ADMIN_ROLE, '超级管理员'),
  role(2, '销售经理'),
  role(3, '销售工程师'),
  role(4, '应用工程师'),
  role(5, '产品经理'),
  role(6, '计划采购'),
  role(7, '财务'),
]

type Row = [id: number, account: string, nickname: string, roleId: number, deptIds: number[]]

const staff: Row[] = [
  [101, 'admin', '沈砚秋', 1, [14]],
  [102, 'sales', '陆知遥', 3, [11]],
  [103, 'engineer', '顾听澜', 4, [12]],
  [104, 'chengyue', '程越', 2, [11]],
  [105, 'baiheng', '白蘅', 3, [11]],
  [106, 'wenshu', '闻舒', 3, [11]],
  [107, 'hanmo', '韩墨', 4, [12]],
  [108, 'jizhou', '季舟', 4, [12]],
  [109, 'yelan', '叶岚', 5, [13]],
  [110, 'tangqi', '唐棋', 5, [13, 12]],
  [111, 'suning', '苏柠', 6, [14]],
  [112, 'qiaoyi', '乔忆', 7, [14]],
]

/** The devices to which accounts are bound, by user id. */
export const boundDevices: Record<number, string[]> = { 112: ['9f2c41d07be84a63'] }

const partners: Row[] = [
  [201, 'partner', '方既明', 1, [21]],
  [202, 'linque', '林阙', 3, [21]],
  [203, 'moyun', '莫韵', 3, [21]],
]

/** Returns a phone number that is not in use: no such numbers are assigned. */
export const samplePhone = (source: Random) => `142${source.digits(8)}`

/**
 * Takes the firm and generator first, so that one generator can serve a whole list of rows. The
 * role must exist in `roles`, or reading its name throws. Ids divisible by 4, such as 104, get no
 * portrait.
 */
const userFrom =
  (firm: Firm, random: Random) =>
  ([id, account, nickname, roleId, deptIds]: Row): User => ({
    id,
    accKey: firm.accKey,
    accType: firm.accType,
    account,
    nickname,
    phone: samplePhone(random),
    email: `${account}@${firm === ownFirm ? 'yanlanyu' : 'hexiuyun'}.example`,
    // Some users have no portrait.
    portraitUrl: id % 4 ? `velmor_sample-portrait-${id}.svg` : '',
    roleId,
    roleName: roles.find((r) => r.id === roleId)!.roleName,
    isRoleType: roleId === ADMIN_ROLE ? '1' : '0',
    isShowOrgan: '1',
    deptIds,
    lastLoginTime: '',
    createTime: '2024-03-01 09:00:00',
    state: '1',
  })

/**
 * Builds new user objects on each call, but `deptIds` is still the array from the row, so changing
 * it in place would also affect later calls and `idsOfDept`. Partners draw their phone numbers
 * after the staff, so a new staff row changes theirs.
 */
export function sampleUsers(): User[] {
  const random = new Random('phones')
  return [...staff.map(userFrom(ownFirm, random)), ...partners.map(userFrom(partnerFirm, random))]
}

/** The users who have customers. The first has twice as many. */
export const SALES = [102, 102, 104, 105, 106]
export const ENGINEERS = [103, 107, 108]
export const COLLEAGUE_IDS = staff.map(([id]) => id)

/**
 * Counts a user in each of their departments: 110 has [13, 12], so department 12 gives 103, 107,
 * 108 and 110. Only the own firm's staff is searched; a partner department gives an empty list.
 */
const idsOfDept = (dept: number) => staff.filter(([, , , , deptIds]) => deptIds.includes(dept)).map(([id]) => id)

/** Returns the settings of a field that only these users can see, and only `editors` can edit. */
export const restrictedTo = ({ depts = [], editors }: { depts?: number[]; editors: number[] }) => ({
  confAccountFieldAuthorityList: [
    ...depts.map((id) => ({
      visibleState: FIELD_HIDDEN,
      correlationType: AUTHORITY_FOR.department,
      correlationId: id,
      allUserIdList: idsOfDept(id),
      operationType: FIELD_OPERATION.view,
    })),
    ...editors.map((id) => ({
      visibleState: FIELD_HIDDEN,
      correlationType: AUTHORITY_FOR.user,
      correlationId: id,
      allUserIdList: [],
      operationType: FIELD_OPERATION.edit,
    })),
  ],
})
