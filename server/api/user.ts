import { area, refuse } from '../area.ts'
import type { Person } from '../data/people.ts'
import type { World } from '../world.ts'

/** The person as the app keeps them. */
export const userInfo = (world: World, person: Person) => ({
  ...person,
  externalId: null,
  authRole: world.roles.find(({ id }) => id === person.roleId),
  belongDepts: world.deptsOf(person),
})

export const user = area('user')
  .get(':id/findUser', ({ world, user, input }) => {
    const found = world.person(input.id)
    if (found?.accKey !== user.accKey) refuse('未找到该用户')
    return userInfo(world, found!)
  })
