import { same } from '@/shared/codes'
import { area, type Ask } from '../store/area'

const depts = ({ world, user }: Ask) => world.depts.filter(({ accKey }) => accKey === user.accKey)

function withPeople(ask: Ask, parentId: unknown, depth: number): object[] {
  return depts(ask)
    .filter((dept) => same(dept.parentId, parentId))
    .map((dept) => {
      const users = ask.world.colleagues(ask.user).filter(({ deptIds }) => deptIds.includes(dept.id))
      return {
        ...dept,
        chargeUserName: ask.world.person(dept.chargeUser)?.nickname ?? null,
        menberNum: users.length,
        users: users.map(({ id, nickname }) => ({ id, nickname })),
        children: depth > 1 ? withPeople(ask, dept.id, depth - 1) : null,
        state: '1',
      }
    })
}

area('dept')
  .postForm('queryByParentId', (ask) => withPeople(ask, ask.input.parentId ?? -1, 2))
  .get('getAllDeptName', (ask) => depts(ask).map(({ id, deptName }) => ({ id, deptName })))

area('role').get(':code/queryAuthRoleList', ({ world }) =>
  world.roles.map(({ id, roleName, showName }) => ({ id, roleName, showName })),
)
