/*
 * Registers the areas' pages before starting the host with 'root'.
 */
import './style/base.css'
import './style/host.css'
import './style/blocks.css'
import areas from './areas'
import { registerPages, startHost } from './host'

registerPages(areas)
startHost('root')
