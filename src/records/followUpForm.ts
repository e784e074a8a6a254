import { confsOf, postedFiles, postedValues } from '@/business/form/recordForm'
import type { Field, Linked, Values } from '@/fields/field'
import { moduleFields, type KindOverrides } from '@/fields/moduleFields'
import type { DropDownItem } from '@/fields/options'
import type { Page } from '@/kit/page'
import { customerNames, getUserInfo } from '@/kit/prefs'
import { listOf } from '@/kit/reply'
import { same, type Code, type ProjectId } from '@/shared/codes'
import { FIELD_TYPE, isFormField, sort, type FieldConf } from '@/shared/fieldConf'
import VisitField from './VisitField.vue'
import VoiceField from './VoiceField.vue'

/** The parameters of the form: the customer or project, if known. */
export interface FollowUpParam {
  customerId?: Code
  customerName?: string
  currentItem?: { key: ProjectId; value: string }
}

/** Field types without a common control: the visit is treated as a relation and the voice note as text. */
const TYPE_OVERRIDES: Record<string, string | undefined> = {
  signinId: FIELD_TYPE.relation,
  voiceRecord: FIELD_TYPE.text,
}

/** Firms may configure these fields without a path for their choices. */
const CHOICES: Record<string, string | undefined> = {
  customerId: 'Api/customer/queryDropDownList',
  linkmanId: 'Api/linkman/queryDropDownList',
}

const uploaded: Partial<Field> = { uploads: 'server', attachmentInfo: {} }
const kindOverrides: KindOverrides = { number: { numeric: true }, files: uploaded, images: uploaded }

const fieldOverrides = ({ source }: Field): Record<string, Partial<Field> | undefined> => ({
  customerId: { picker: 'search' },
  // Only projects of the user's own firm.
  associatedProjects: { source: { ...source, query: { originalFactoryAccKey: getUserInfo()?.accKey } } },
  voiceRecord: { control: VoiceField },
  signinId: { control: VisitField, dependsOn: { key: 'customerId', query: (id) => ({ id }) } },
})

export function followUpFields(confs: FieldConf[]) {
  const known = confsOf({ shows: isFormField, order: sort }, confs).map((conf) => ({
    ...conf,
    fieldType: TYPE_OVERRIDES[conf.formCode] ?? conf.fieldType,
    apiRest: conf.apiRest || CHOICES[conf.formCode],
  }))
  return moduleFields(known, kindOverrides).map((field): Field => ({ ...field, ...fieldOverrides(field)[field.key] }))
}

/** Returns the record that the opener refers to by id or name, looking up the missing one among the field's options. */
async function findPreset(page: Page, field: Field | undefined, id?: Code, name?: string): Promise<Linked | undefined> {
  if (!field || !(id || name)) return
  if (id && name) return { id, text: name }
  const { path, query } = field.source!
  const choices = (path && (await listOf(page.ajaxGet<DropDownItem[]>(path, query)))) || []
  const found = choices.filter(({ key, value }) => (id ? same(key, id) : value === name))
  return found.length === 1 ? { id: found[0].key, text: found[0].value ?? '' } : undefined
}

/** Fills in the opener's customer or project and makes these fields read-only. */
export async function withPresets(
  page: Page,
  fields: Field[],
  { customerId, customerName, currentItem }: FollowUpParam,
) {
  const fieldOf = (key: string) => fields.find((field) => field.key === key)
  const [customer, project] = await Promise.all([
    findPreset(page, fieldOf('customerId'), customerId, customerName ?? customerNames()[customerId ?? '']),
    // The options use the project's other id.
    findPreset(page, fieldOf('associatedProjects'), undefined, currentItem?.value),
  ])
  const values: Values = {
    customerId: customer,
    associatedProjects: project ?? (currentItem && { id: '', text: currentItem.value }),
  }
  return { fields: fields.map((field): Field => (values[field.key] ? { ...field, readOnly: true } : field)), values }
}

export function followUpBody(fields: Field[], values: Values, { currentItem }: FollowUpParam) {
  const files = postedFiles(fields, values)
  return {
    projectId: currentItem?.key ?? '',
    routineFollowUpRecordProjectList: [],
    ...postedValues(fields, { ...values, voiceRecord: undefined }, ''),
    ...(values.voiceRecord ? { voiceRecordList: [values.voiceRecord] } : {}),
    ...(files.length && { bizAttachmentVoList: files }),
  }
}
