import { confsOf, postedFiles, postedValues } from '@/business/form/recordForm'
import type { Field, Linked, Values } from '@/fields/field'
import { moduleFields, type FormWays } from '@/fields/moduleFields'
import type { DropDownItem } from '@/fields/options'
import type { Page } from '@/kit/page'
import { getUserInfo } from '@/kit/prefs'
import { listOf } from '@/kit/requests'
import { same, type Code, type ProjectId } from '@/shared/codes'
import { FIELD_TYPE, sort, type FieldConf } from '@/shared/fieldConf'
import VisitField from './VisitField.vue'
import VoiceField from './VoiceField.vue'

/** What the form is opened with: the customer or the project that it is about, where that is known. */
export interface FollowUpParam {
  customerId?: Code
  customerName?: string
  currentItem?: { key: ProjectId; value: string }
}

/** Forms know no fields of these kinds: their own controls hold the visit as a relation and the voice note like a text. */
const OWN_TYPES: Record<string, string | undefined> = {
  signinId: FIELD_TYPE.relation,
  voiceRecord: FIELD_TYPE.text,
}
const isEnabled = ({ ifEnabled, isAllowCustom }: FieldConf) => same(ifEnabled, 1) && same(isAllowCustom, 1)

const uploaded: Partial<Field> = { uploads: 'server', about: {} }
const ways: FormWays = { number: { numeric: true }, files: uploaded, images: uploaded }

const ownWays = ({ source }: Field): Record<string, Partial<Field> | undefined> => ({
  customerId: { picker: 'search' },
  // The projects of the user's own firm.
  associatedProjects: { source: { ...source, query: { originalFactoryAccKey: getUserInfo()?.accKey } } },
  voiceRecord: { control: VoiceField },
  signinId: { control: VisitField, within: { key: 'customerId', query: (id) => ({ id }) } },
})

export function followUpFields(confs: FieldConf[]) {
  const known = confsOf({ shows: isEnabled, order: sort }, confs).map((conf) => ({
    ...conf,
    fieldType: OWN_TYPES[conf.formCode] ?? conf.fieldType,
  }))
  return moduleFields(known, ways).map((field): Field => ({ ...field, ...ownWays(field)[field.key] }))
}

/** The one record that the opener means; those who know only its id or its name find the other among the choices. */
async function findPreset(page: Page, field: Field | undefined, id?: Code, name?: string): Promise<Linked | undefined> {
  if (!field || !(id || name)) return
  if (id && name) return { id, text: name }
  const choices = (await listOf(page.ajaxGet<DropDownItem[]>(field.source!.path!, field.source!.query))) ?? []
  const found = choices.filter(({ key, value }) => (id ? same(key, id) : value === name))
  return found.length === 1 ? { id: found[0].key, text: found[0].value ?? '' } : undefined
}

/** What the opener has told already, and the fields: it stays as it is there. */
export async function withPresets(
  page: Page,
  fields: Field[],
  { customerId, customerName, currentItem }: FollowUpParam,
) {
  const fieldOf = (key: string) => fields.find((field) => field.key === key)
  const [customer, project] = await Promise.all([
    findPreset(page, fieldOf('customerId'), customerId, customerName),
    // The choices go by the project's other number.
    findPreset(page, fieldOf('associatedProjects'), undefined, currentItem?.value),
  ])
  const values: Values = {
    customerId: customer,
    associatedProjects: project ?? (currentItem && { id: '', text: currentItem.value }),
  }
  return { fields: fields.map((field): Field => (values[field.key] ? { ...field, fixed: true } : field)), values }
}

export function followUpBody(fields: Field[], values: Values, { currentItem }: FollowUpParam) {
  const files = postedFiles(fields, values)
  return {
    projectId: currentItem?.key ?? '',
    routineFollowUpRecordProjectList: [],
    ...postedValues(fields, values, ''),
    voiceRecord: '',
    ...(values.voiceRecord ? { voiceRecordList: [values.voiceRecord] } : {}),
    ...(files.length && { bizAttachmentVoList: files }),
  }
}
