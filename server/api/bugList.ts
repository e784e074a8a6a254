import { bugs } from '../data/bugList'
import { records } from '../store/records'

records('bugList', bugs)
