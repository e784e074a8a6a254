/** The fields of a record within an approval's form. */
import { ownersOf, type Field, type Values } from '@/fields/field'
import { hintOf, isAttached } from '@/fields/kinds'
import { isProject, linkedModule } from '@/fields/links'
import { moduleFields } from '@/fields/moduleFields'
import { templateField, templateFields, type TemplateField } from '@/fields/templateFields'
import { fieldConfs } from '@/kit/fieldConfs'
import { fieldRights } from '@/kit/fieldRights'
import { dataOf } from '@/kit/reply'
import type { Page } from '@/kit/page'
import { projectTemplates } from '@/kit/projectTemplates'
import { isApprovalField } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { createFields, sort, type FieldConf } from '@/shared/fieldConf'
import { COLLEAGUE_FIELD } from '@/shared/fieldIds'
import { MASK } from '@/shared/masks'
import { COLLEAGUES, CONTACTS, WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import {
  isLink,
  isReported,
  moduleIn,
  savesRecord,
  type ApprovalDetail,
  type ApprovalField,
  type ProjectForm,
} from '../approval'
import type { Rights } from './rights'

/** A record within an approval's form, ready to be displayed. */
export interface FormRecord {
  /** Its fields, after those in which it is chosen. */
  fields: Field[]
  /** The initial values of a new record. */
  values?: Values
  /** Projects only: the project's form, which is sent back with the values. */
  project?: ProjectForm
  /** Projects only: the name of the project's template. */
  templateName?: string
}

export interface RecordFields extends FormRecord {
  /** Fields that the form does not show, but that limit the choices of others: a customer its contacts. */
  owners?: Field[]
  /** Their values if they are kept from the user, or if the record cannot be read. */
  unread?: Values
}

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

/** Which of a record's fields the form shows, and in which order. */
function selection(field: ApprovalField, rights: Rights, isNew: boolean) {
  const named = shownFields(field)
  // Links to people and projects show the fields in the order in which they name them.
  const isInNamedOrder = isLink(field) && [...PEOPLE, WORKFLOWS].includes(moduleIn(field))
  return {
    isShown: (id: Code) => named?.some((each) => same(each, id)) ?? true,
    position: (id: Code) => (isInNamedOrder ? named!.findIndex((each) => same(each, id)) : 0),
    /** Returns the field as this user may see it, if they may. */
    allowed(id: Code, made?: Field): Field | undefined {
      const right = rights.within(field, id)
      // Fields that the firm's configuration makes read-only are omitted for a new record.
      const isSeen = isNew ? right === 'W' && !(savesRecord(field) && made?.readOnly) : right !== 'H'
      return made && isSeen ? { ...made, readOnly: made.readOnly || right !== 'W', mayOmitTime: true } : undefined
    },
  }
}

/** Loads the fields of a record. Returns `undefined` on failure. */
export const loadRecordFields = (
  page: Page,
  field: ApprovalField,
  rights: Rights,
  approval?: ApprovalDetail,
): Promise<RecordFields | undefined> =>
  isProject(moduleIn(field)) ? ofProject(page, field, rights, !approval) : ofModule(page, field, rights, approval)

async function ofProject(page: Page, field: ApprovalField, rights: Rights, isNew: boolean) {
  const { isShown, position, allowed } = selection(field, rights, isNew)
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
    isShown(raw.id) ? allowed(raw.id, fieldWithin(raw, field, isNew)) : undefined,
  ).map((each) => groupWithin(each, field, isNew))
  const templateName = templates.find(({ id }) => same(id, workflowConfigId))?.workflowName
  const isProposed = field.mode === 'ADD' && project.workflowName
  return { fields, project, templateName, values: isProposed ? { [PROJECT_NAME]: project.workflowName } : {} }
}

async function ofModule(page: Page, field: ApprovalField, rights: Rights, approval?: ApprovalDetail) {
  const { isShown, position, allowed } = selection(field, rights, !approval)
  const module = moduleIn(field)
  const confs = module === COLLEAGUES ? COLLEAGUE_FIELDS : await fieldConfs(page, linkedModule(module)!.fields)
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
    return (
      allowed(fieldId, {
        ...made,
        hint: made.picker ? '请选择' : inputPrompt || hintOf({ ...made, hint: undefined }) + made.label,
        ...(isAttached(made.kind) && { uploads: 'server', attachmentInfo: undefined }),
      }) ?? []
    )
  })
  const isSecret = (conf: FieldConf) => rights.within(field, conf.fieldId) === 'H' || !fieldRights(conf).isVisible
  const owners = all.filter(({ key }) => unseenOwners(fields).includes(key))
  return {
    fields,
    owners: owners.filter(({ raw }) => !isSecret(raw as FieldConf)),
    unread: Object.fromEntries(owners.map(({ key }) => [key, MASK])),
  }
}

/** Returns the keys of the fields that limit the choices of these without being among them. */
export const unseenOwners = (fields: Field[]) =>
  fields.flatMap(ownersOf).filter((key) => !fields.some((field) => field.key === key))

/** In a changed project, rows can be added only to the groups that the template names. */
function fieldWithin(raw: TemplateField, recordField: ApprovalField, isNew: boolean): Field | undefined {
  const field = templateField(raw)
  if (field?.kind === 'rows' && recordField.mode === 'EDIT' && !recordField.parentId && !shownFields(recordField))
    return { ...field, addLabel: undefined }
  if (field?.kind !== 'link') return field
  const module = field.source!.module!
  // Once launched, approvals offer people from the paged lists.
  const path = !isNew && PEOPLE.includes(module) ? `Api/${linkedModule(module)!.apiName}/queryPage` : undefined
  return { ...field, picker: 'record', source: { ...field.source, path } }
}

/** A linked project shows no questions, and a launched approval does not change the rows of projects. */
function groupWithin(group: Field, recordField: ApprovalField, isNew: boolean): Field {
  if (group.kind === 'answer' && isLink(recordField)) return { ...group, hidden: true, readOnly: true, fields: [] }
  if (group.kind !== 'rows' || isNew) return group
  return { ...group, readOnly: true, fields: group.fields?.map((each) => ({ ...each, readOnly: true })) }
}

/** Returns the fields to show: a link shows those that it names, a suite all unless it names some. */
function shownFields(field: ApprovalField): Code[] | undefined {
  if (isLink(field)) return field.showFields ?? []
  const named = field.editFields?.length ? field.editFields : field.updateFields?.split(',').filter(Boolean)
  return field.mode === 'EDIT' && named?.length ? named : undefined
}
