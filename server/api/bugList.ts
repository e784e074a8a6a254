import { bugs } from '../data/bugList'
import { records } from '../records'

export const bugList = records('bugList', bugs)
