import { same, type Code } from '@/shared/codes'

/** A role, and whether it may read a wiki entry. */
export interface WikiRole { businessCode: '1006'; ifEnabled: number; roleId: Code; roleName: string }

/** Everybody reads an entry of kind 1; one of kind 2 is for the chosen roles alone. */
export const readersOf = (roles: WikiRole[]) => ({
  authBusinessDataList: roles,
  dataAuthType: roles.some(({ ifEnabled }) => same(ifEnabled, 1)) ? 2 : 1,
})
