import { LOADED, ownersOf, type Field, type Linked, type Values } from '@/fields/field'
import { hintOf, isAttached } from '@/fields/kinds'
import { isProject, linkedModule } from '@/fields/links'
import { moduleFields } from '@/fields/moduleFields'
import { templateField, templateFields, type TemplateField } from '@/fields/templateFields'
import { everyProduct } from '@/kit/config'
import { fieldConfs } from '@/kit/fieldConfs'
import { fieldRights } from '@/kit/fieldRights'
import type { Page } from '@/kit/page'
import { projectTemplates } from '@/kit/projectTemplates'
import { dataOf } from '@/kit/http'
import { APPROVAL_STATE, isApprovalField } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { createFields, FIELD_TYPE, sort, type FieldConf } from '@/shared/fieldConf'
import { COLLEAGUE_FIELD } from '@/shared/fieldIds'
import { COLLEAGUES, CONTACTS, CUSTOMERS, moduleOf, WORKFLOWS } from '@/shared/modules'
import { MASK } from '@/shared/masks'
import { PROJECT_NAME } from '@/shared/nodes'
import { CHOSEN, chosenIn, COMPANY, linkedProjectValues, recordValues, launchedValues } from './carriedValues'
import { openLinked, openRelated } from './openLinked'
import {
  isCreatedAtLaunch,
  isLink,
  isReported,
  isSuite,
  moduleIn,
  type ApprovalDetail,
  type ApprovalField,
  type ProjectForm,
} from './records'
import type { Rights } from './rights'

/** A record within an approval's form, ready to be displayed. */
export interface Carried {
  /** Its fields, after those in which it is chosen. */
  fields: Field[]
  /** The initial values of a new record. */
  values?: Values
  /** Projects only: the project's form, which is sent back with the values. */
  project?: ProjectForm
  /** Projects only: the name of the project's template. */
  templateName?: string
}

interface CarriedFields extends Carried {
  /** Fields that the form does not show, but that limit the choices of others: a customer its contacts. */
  owners?: Field[]
  /** Their values if they are kept from the user, or if the record cannot be read. */
  unread?: Values
}

const withLoaded = ({ unread }: CarriedFields, values: Values): Values => ({ ...unread, ...values, [LOADED]: values })

const colleagueField = (fieldCode: keyof typeof COLLEAGUE_FIELD, fieldName: string) =>
  createFields({ fieldId: COLLEAGUE_FIELD[fieldCode], fieldCode, fieldName, ifRequired: '0' })
/** Colleagues have no field configuration. */
const COLLEAGUE_FIELDS = [
  colleagueField('roleName', '角色'),
  colleagueField('deptNames', '部门'),
  colleagueField('phone', '手机号'),
  colleagueField('email', '邮箱'),
]

const PEOPLE = [CONTACTS, COLLEAGUES]
/** The fields of a contact that name their company. */
const COMPANY_FIELDS = ['companyType', 'companyId']

/**
 * Loads the fields of a record within the form, and its values if the approval has been launched. Returns `undefined`
 * on failure.
 */
export async function loadCarried(
  page: Page,
  field: ApprovalField,
  rights: Rights,
  approval?: ApprovalDetail,
): Promise<Carried | undefined> {
  const carried = await fieldsOf(page, field, rights, approval)
  if (!carried) return
  const { fields, owners, project, templateName } = carried
  if (!approval) {
    // An untouched switch counts as off.
    const off = fields.filter(({ kind }) => kind === 'switch').map(({ key }) => [key, '0'])
    return {
      ...carried,
      fields: [...choosers(page, field, carried), ...fields],
      values: { ...Object.fromEntries(off), ...carried.values },
    }
  }
  const values = await launchedValues(page, field, fields, approval, owners)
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
      ...(mayChoose ? choosers(page, field, carried) : hasChooser(field) ? [title] : []),
      ...shown.map((each) => ({ ...each, open: each.key === titleKey ? open : opener(page, each) })),
    ],
    project,
    templateName,
    values: withLoaded(carried, values),
  }
}

/** Returns what a tap on a field's value opens, if the value is a record. */
function opener(page: Page, { kind, source }: Field): Field['open'] {
  if (kind === 'relation') return (value) => openRelated(page, source?.path, value as Linked)
  return kind === 'link' ? (value) => openLinked(page, source?.module, value as Linked) : undefined
}

async function fieldsOf(
  page: Page,
  field: ApprovalField,
  rights: Rights,
  approval?: ApprovalDetail,
): Promise<CarriedFields | undefined> {
  const module = moduleIn(field)
  const isNew = !approval
  const named = shownFields(field)
  const isShown = (id: Code) => named?.some((each) => same(each, id)) ?? true
  // Links to people and projects show the fields in the order in which they name them.
  const isInNamedOrder = isLink(field) && [...PEOPLE, WORKFLOWS].includes(module)
  const position = (id: Code) => (isInNamedOrder ? named!.findIndex((each) => same(each, id)) : 0)
  const allowed = (id: Code, made?: Field): Field[] => {
    const right = rights.within(field, id)
    // Fields that the firm's configuration makes read-only are omitted for a new record.
    const isSeen = isNew ? right === 'W' && !(isSuite(field) && made?.readOnly) : right !== 'H'
    return made && isSeen ? [{ ...made, readOnly: made.readOnly || right !== 'W', mayOmitTime: true }] : []
  }

  if (isProject(module)) {
    const { workflowConfigId } = field
    const [project, templates] = await Promise.all([
      dataOf<ProjectForm>(
        isNew
          ? page.ajaxPostForm('Api/workflow/new', { workflowConfigId })
          : page.ajaxPostForm('Api/workflow/config/get/fe', { id: workflowConfigId }),
      ),
      projectTemplates(page),
    ])
    if (!project || !templates) return
    const raws = (project.fields ?? []).toSorted((a, b) => position(a.id) - position(b.id))
    const fields = templateFields(raws, (raw) =>
      isShown(raw.id) ? allowed(raw.id, fieldWithin(raw, field, isNew))[0] : undefined,
    ).map((each) => groupWithin(each, field, isNew))
    const templateName = templates.find(({ id }) => same(id, workflowConfigId))?.workflowName
    const isProposed = field.mode === 'ADD' && project.workflowName
    return { fields, project, templateName, values: isProposed ? { [PROJECT_NAME]: project.workflowName } : {} }
  }

  const confs = module === COLLEAGUES ? COLLEAGUE_FIELDS : await fieldConfs(page.ajaxGet(linkedModule(module)!.fields))
  if (confs === undefined) return
  // The contacts of a reported customer belong to it.
  const isOmitted = ({ fieldCode }: FieldConf) =>
    !!approval && isReported(field, approval) && module === CONTACTS && COMPANY_FIELDS.includes(fieldCode)
  const all = moduleFields(confs.toSorted((a, b) => position(a.formCode) - position(b.formCode) || sort(a, b)))
  const fields = all.flatMap((made) => {
    const conf = made.raw as FieldConf
    const { fieldId, formCode, inputPrompt } = conf
    const isNamed = isLink(field) ? isShown(formCode) : isApprovalField(conf, module) && isShown(fieldId)
    if (!isNamed || isOmitted(conf)) return []
    return allowed(fieldId, {
      ...made,
      hint: made.picker ? '请选择' : inputPrompt || hintOf({ ...made, hint: undefined }) + made.label,
      ...(isAttached(made.kind) && { uploads: 'server', attachmentInfo: undefined }),
    })
  })
  const isUnseenOwner = ({ key }: Field) =>
    fields.some((each) => ownersOf(each).includes(key)) && !fields.some((each) => each.key === key)
  const isSecret = (conf: FieldConf) => rights.within(field, conf.fieldId) === 'H' || !fieldRights(conf).isVisible
  const owners = all.filter(isUnseenOwner)
  return {
    fields,
    owners: owners.filter(({ raw }) => !isSecret(raw as FieldConf)),
    unread: Object.fromEntries(owners.map(({ key }) => [key, MASK])),
  }
}

/** In a changed project, rows can be added only to the groups that the template names. */
function fieldWithin(raw: TemplateField, carrier: ApprovalField, isNew: boolean): Field | undefined {
  const field = templateField(raw)
  if (field?.kind === 'rows' && carrier.mode === 'EDIT' && !carrier.parentId && !shownFields(carrier))
    return { ...field, addLabel: undefined }
  if (field?.kind !== 'link') return field
  const module = field.source!.module!
  // Once launched, approvals offer people from the paged lists.
  const path = !isNew && PEOPLE.includes(module) ? `Api/${linkedModule(module)!.apiName}/queryPage` : undefined
  return { ...field, picker: 'record', source: { ...field.source, path } }
}

/** A linked project shows no questions, and a launched approval does not change the rows of projects. */
function groupWithin(group: Field, carrier: ApprovalField, isNew: boolean): Field {
  if (group.kind === 'answer' && isLink(carrier)) return { ...group, hidden: true, readOnly: true, fields: [] }
  if (group.kind !== 'rows' || isNew) return group
  return { ...group, readOnly: true, fields: group.fields?.map((each) => ({ ...each, readOnly: true })) }
}

/** Returns the fields to show: a link shows those that it names, a suite all unless it names some. */
function shownFields(field: ApprovalField): Code[] | undefined {
  if (isLink(field)) return field.showFields ?? []
  const named = field.editFields?.length ? field.editFields : field.updateFields?.split(',').filter(Boolean)
  return field.mode === 'EDIT' && named?.length ? named : undefined
}

/** Whether the record exists already, and is chosen in the form. */
const hasChooser = (field: ApprovalField) => isLink(field) || field.mode === 'EDIT'
const isRequired = (field: ApprovalField) => isSuite(field) || same(field.required, 1)

/** The fields in which the record is chosen. Contacts are chosen by way of their company. */
function choosers(page: Page, field: ApprovalField, carried: CarriedFields): Field[] {
  if (!hasChooser(field)) return []
  const module = moduleIn(field)
  const required = isRequired(field)
  const { fields, owners = [] } = carried
  async function valuesOf(record: Linked): Promise<Values | undefined> {
    const read = [...fields, ...owners]
    if (isSuite(field)) return recordValues(page, module, record, read)
    const values = isProject(module)
      ? await linkedProjectValues(page, record, read)
      : await recordValues(page, module, record, read, everyProduct(module))
    // A record that the user may not read can still be linked. The values of the previous one are cleared.
    return (
      values ?? Object.fromEntries(fields.filter((each) => !isAttached(each.kind)).map(({ key }) => [key, undefined]))
    )
  }
  const chosen: Field = {
    key: CHOSEN,
    // A suite accepts any record of its module, a link only records within its scope.
    kind: isSuite(field) ? 'relation' : 'link',
    label: field.label ?? '',
    required,
    hint: `请选择${linkedModule(module)?.name ?? ''}`,
    source: { ...templateField({ ...field, type: FIELD_TYPE.link })!.source, module },
    ...(isSuite(field) && { picker: 'record' }),
    async autofill(record) {
      const values = await valuesOf(record)
      return values && withLoaded(carried, values)
    },
  }
  if (module !== CONTACTS || isSuite(field)) return [chosen]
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
