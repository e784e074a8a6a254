import './style/base.css'
import areas from './areas'
import { registerPages, startHost } from './host'

registerPages(areas)
startHost('root')
