import { LOADED, type Field, type Linked, type Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { isProject, linkedModule } from '@/fields/links'
import { templateField } from '@/fields/templateFields'
import type { Page } from '@/kit/page'
import { everyProduct } from '@/kit/rights'
import { APPROVAL_STATE } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { CONTACTS, CUSTOMERS, moduleOf } from '@/shared/modules'
import { isCreatedAtLaunch, isLink, moduleIn, savesRecord, type ApprovalDetail, type ApprovalField } from '../approval'
import { openLinked, openRelated } from './openLinked'
import { loadRecordFields, type FormRecord, type RecordFields } from './recordFields'
import {
  CHOSEN,
  chosenIn,
  COMPANY,
  loadLaunchedValues,
  loadLinkedProjectValues,
  loadRecordValues,
} from './recordValues'
import type { Rights } from './rights'

const withLoaded = ({ unread }: RecordFields, values: Values): Values => ({ ...unread, ...values, [LOADED]: values })

/**
 * Loads the fields of a record within the form, and its values if the approval has been launched. Returns `undefined`
 * on failure.
 */
export async function loadRecord(
  page: Page,
  field: ApprovalField,
  rights: Rights,
  approval?: ApprovalDetail,
): Promise<FormRecord | undefined> {
  const found = await loadRecordFields(page, field, rights, approval)
  if (!found) return
  const { fields, owners, project, templateName } = found
  if (!approval) {
    // An untouched switch counts as off.
    const off = fields.filter(({ kind }) => kind === 'switch').map(({ key }) => [key, '0'])
    return {
      ...found,
      fields: [...choosers(page, field, found), ...fields],
      values: { ...Object.fromEntries(off), ...found.values },
    }
  }
  const values = await loadLaunchedValues(page, field, fields, approval, owners)
  if (!values) return
  const chosen = chosenIn(values)
  const open = () => openLinked(page, moduleIn(field), chosen)
  // Records are chosen at the launch. Approvers only choose those of added rows, and required ones that are missing.
  const mayChoose = !chosen && rights.on(field) === 'W' && (!!field.oldId || isRequired(field))
  const title: Field = {
    key: CHOSEN,
    kind: 'link',
    label: field.label ?? '',
    required: isRequired(field),
    readOnly: true,
    open,
  }
  // Without a record there are no values to show or change.
  const shown = mayChoose || chosen || !hasChooser(field) ? fields : []
  // A new record can be opened once it has been created.
  const isMade = field.mode !== 'ADD' || isCreatedAtLaunch(field) || same(approval.status, APPROVAL_STATE.approved)
  const titleKey = isMade && chosen ? moduleOf(moduleIn(field))?.title : undefined
  return {
    fields: [
      ...(mayChoose ? choosers(page, field, found) : hasChooser(field) ? [title] : []),
      ...shown.map((each) => ({ ...each, open: each.key === titleKey ? open : opener(page, each) })),
    ],
    project,
    templateName,
    values: withLoaded(found, values),
  }
}

/** Returns what a tap on a field's value opens, if the value is a record. */
function opener(page: Page, { kind, source }: Field): Field['open'] {
  if (kind === 'relation') return (value) => openRelated(page, source?.path, value as Linked)
  return kind === 'link' ? (value) => openLinked(page, source?.module, value as Linked) : undefined
}

/** Whether the record exists already, and is chosen in the form. */
const hasChooser = (field: ApprovalField) => isLink(field) || field.mode === 'EDIT'
const isRequired = (field: ApprovalField) => savesRecord(field) || same(field.required, 1)

/** The fields in which the record is chosen. Contacts are chosen by way of their company. */
function choosers(page: Page, field: ApprovalField, found: RecordFields): Field[] {
  if (!hasChooser(field)) return []
  const module = moduleIn(field)
  const required = isRequired(field)
  const { fields, owners = [] } = found
  async function valuesOf(record: Linked): Promise<Values | undefined> {
    const read = [...fields, ...owners]
    if (savesRecord(field)) return loadRecordValues(page, module, record, read)
    const values = isProject(module)
      ? await loadLinkedProjectValues(page, record, read)
      : await loadRecordValues(page, module, record, read, everyProduct(module))
    // A record that the user may not read can still be linked. The values of the previous one are cleared.
    return (
      values ?? Object.fromEntries(fields.filter((each) => !isAttached(each.kind)).map(({ key }) => [key, undefined]))
    )
  }
  const chosen: Field = {
    key: CHOSEN,
    // A suite accepts any record of its module, a link only records within its scope.
    kind: savesRecord(field) ? 'relation' : 'link',
    label: field.label ?? '',
    required,
    hint: `请选择${linkedModule(module)?.name ?? ''}`,
    source: { ...templateField({ ...field, type: FIELD_TYPE.link })!.source, module },
    ...(savesRecord(field) && { picker: 'record' }),
    async autofill(record) {
      const values = await valuesOf(record)
      return values && withLoaded(found, values)
    },
  }
  if (module !== CONTACTS || savesRecord(field)) return [chosen]
  return [
    {
      key: COMPANY,
      kind: 'relation',
      label: '公司名称',
      required,
      source: { path: 'Api/customer/queryDropDownList', query: { isAll: 1 }, fieldCode: 'customerName' },
    },
    {
      ...chosen,
      kind: 'relation',
      source: { path: 'Api/linkman/queryPage', query: { rows: 1000, page: 1 }, fieldCode: 'linkmanName' },
      dependsOn: {
        key: COMPANY,
        query: (businessId) => ({ businessCode: CUSTOMERS, businessId }),
        hint: '请先选择公司名称',
      },
    },
  ]
}
