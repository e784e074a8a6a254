import type { Field } from '@/fields/field'
import { getUserInfo } from '@/kit/prefs'
import { localTime } from '@/shared/dates'

export const DEPARTMENT = 'initiatorDeptId'
/** The id under which conditions of the flow refer to it. */
export const DEPARTMENT_CONDITION = 'FQRDEPT'

/** Some templates ask for the creator's department. Users who belong to several choose one of them. */
export function departmentField(): Field {
  const departments = [...(getUserInfo()?.belongDepts ?? [])].sort(
    (a, b) => (a.level ?? 0) - (b.level ?? 0) || localTime(a.createTime).localeCompare(localTime(b.createTime)),
  )
  return {
    key: DEPARTMENT,
    kind: 'option',
    label: '发起人部门',
    required: departments.length > 0,
    options: departments.map(({ id, deptName }) => ({ dicKey: String(id), dicValue: deptName })),
    raw: { id: DEPARTMENT_CONDITION },
  }
}
