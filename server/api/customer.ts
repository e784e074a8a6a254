import { customers } from '../data/customer'
import { firmsNamed } from '../data/register'
import { records } from '../records'

export const customer = records('customer', customers)
  // The register of firms is open: registration looks its own firm up before there is an account.
  .openPost('findEnterpriseSim', ({ world, input }) => firmsNamed(world, String(input.EnterpriseName ?? '')))
