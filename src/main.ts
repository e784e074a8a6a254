import './style/base.css'
import { registerPages, startHost } from './host'
import shell from './shell/pages'

registerPages(shell, async () => (await import('./areas')).default)
startHost('root')
