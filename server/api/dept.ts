/*
 * Answers with the departments of the user's firm, as a tree or as a flat list of names, and with
 * the list of roles. A request for the tree that names no parent starts at the parent id -1.
 */
import { same } from '@/shared/codes'
import { area, type Context } from '../store/area'

const depts = ({ world, user }: Context) => world.depts.filter(({ accKey }) => accKey === user.accKey)

/**
 * The depth counts the levels still to be returned. With 2, the departments found carry their
 * children, whose own children are null even if there are some; an empty array means that there
 * are none.
 */
function deptsBelow(ctx: Context, parentId: unknown, depth: number): object[] {
  return depts(ctx)
    .filter((dept) => same(dept.parentId, parentId))
    .map((dept) => {
      const users = ctx.world.colleagues(ctx.user).filter(({ deptIds }) => deptIds.includes(dept.id))
      return {
        ...dept,
        chargeUserName: ctx.world.user(dept.chargeUser)?.nickname ?? null,
        menberNum: users.length,
        users: users.map(({ id, nickname }) => ({ id, nickname })),
        children: depth > 1 ? deptsBelow(ctx, dept.id, depth - 1) : null,
        state: '1',
      }
    })
}

area('dept')
  .postForm('queryByParentId', (ctx) => deptsBelow(ctx, ctx.input.parentId ?? -1, 2))
  .get('getAllDeptName', (ctx) => depts(ctx).map(({ id, deptName }) => ({ id, deptName })))

area('role').get(':code/queryAuthRoleList', ({ world }) =>
  world.roles.map(({ id, roleName, showName }) => ({ id, roleName, showName })),
)
