import type { KindName } from './kinds'
import type { ProfileName } from './profiles'

/** What each tag stands for. A select whose record is an extension group asks its question instead. */
export const TAGS = {
  'single-input': ['text', 'input'],
  'rows-input': ['lines', 'input'],
  'select-input': ['option', 'input'],
  'select-multiple-input': ['options', 'input'],
  'number-input': ['number', 'input'],
  'date-input': ['date', 'input'],
  'address-input': ['address', 'input'],
  'file-input': ['files', 'input'],
  'image-input': ['images', 'input'],
  'business-input': ['link', 'input'],

  'single-view': ['text', 'view'],
  'rows-view': ['lines', 'view'],
  'select-view': ['option', 'view'],
  'select-multiple-view': ['options', 'view'],
  'number-view': ['number', 'view'],
  'date-view': ['date', 'view'],
  'address-view': ['address', 'view'],
  'file-view': ['files', 'view'],
  'image-view': ['images', 'view'],
  'business-view': ['link', 'view'],

  'qt-input': ['text', 'generic'],
  'qt-textarea': ['lines', 'generic'],
  'qt-select': ['option', 'generic'],
  'qt-address': ['address', 'generic'],
  'qt-date': ['date', 'generic'],
  'qt-file-upload': ['files', 'generic'],
  'qt-bitmap-upload': ['images', 'generic'],
  'qt-number': ['number', 'generic'],
  'qt-relation': ['relation', 'generic'],
  'qt-radio': ['switch', 'generic'],

  'cm-input': ['text', 'suite'],
  'cm-textarea': ['lines', 'suite'],
  'cm-select': ['option', 'suite'],
  'cm-number': ['number', 'suite'],
} as const satisfies Record<string, readonly [KindName, ProfileName]>

export type Tag = keyof typeof TAGS

/** The kinds that forms of a module's configuration have a field for; they leave out all others. */
export const GENERIC_KINDS: ReadonlySet<KindName> = new Set(Object.values(TAGS).flatMap(([kind, family]) => (family === 'generic' ? [kind] : [])))
