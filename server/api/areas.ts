import type { Area } from '../area.ts'
import { accountMenus, login } from './login.ts'
import { user } from './user.ts'
import { workBench } from './workBench.ts'

/** Everything the server answers below `Api/`: a new area is one more name here. */
export const areas: Area[] = [login, accountMenus, user, workBench]
