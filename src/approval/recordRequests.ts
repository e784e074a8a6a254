/** What launches and approvers' changes send of each kind of record, besides the values of its fields. */
import type { Values } from '@/fields/field'
import type { FieldState } from '@/fields/fieldStates'
import { isAttached } from '@/fields/kinds'
import { CARRIED_FILE_TYPE, isSameFile, type BizAttachment } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { CONTACTS, WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import type { KnownRecord } from './carriedBody'
import { isCreatedAtLaunch, type ApprovalBusinessData, type ApprovalField, type ProjectForm } from './records'
import { filesIn, filesOf, valuesOf, type FileTags, type Format } from './written'

interface Sent {
  /** The keys next to `data`. */
  about: Partial<ApprovalBusinessData>
  format: Format
  tags?: FileTags
  /** Further values in `data`. */
  more?: Values
  /** Puts the values into the format of the server. */
  wrapped?: (values: Values) => Values
}
type Request = (record: KnownRecord) => Sent

const idAndTitle = ({ chosen }: KnownRecord) => ({ id: chosen && String(chosen.id), title: chosen?.text ?? '' })

const isRelation = ({ field }: FieldState) => field.kind === 'relation'
const isAnswer = ({ field }: FieldState) => field.kind === 'answer'
const uploaded = (each: FieldState) => (filesOf(each).length ? filesOf(each) : undefined)
const FILLED: Format = { onlyFilled: true, isNamed: isRelation }
const NO_ADDRESS = ',,'

/** Before a record is chosen there is no id, except in added rows, where it is 0. */
const linkedId = ({ chosen, row }: KnownRecord) => (chosen ? String(chosen.id) : row ? 0 : null)

/** In a launched approval, the title of a link is under the id of the template's field. */
function linkAbout(record: KnownRecord) {
  const { raw, entry, company } = record
  const { id = '', title } = idAndTitle(record)
  const key = String(raw.configFieldId)
  return {
    about: { businessId: entry?.businessId || id },
    titles: {
      [key]: entry?.data?.[key] ?? (title || undefined),
      [`${key}Name`]: String(raw.value || raw.valueKey || title),
      ...(company && { [CONTACTS]: String(company.id) }),
    },
  }
}

function suiteAbout(record: KnownRecord) {
  const { entry } = record
  const { id = '', title } = idAndTitle(record)
  return { businessId: entry?.businessId || id, businessName: entry?.businessName || title }
}

export const RECORDS: Record<
  'link' | 'suite',
  Record<'ofModule' | 'ofProject', Record<'launch' | 'change', Request>>
> = {
  link: {
    ofModule: {
      launch(record) {
        const { raw, module, company } = record
        const { id, title } = idAndTitle(record)
        // A contact is sent with its own id and its company's; both are omitted if none was chosen.
        const isContact = module === CONTACTS
        return {
          about: { businessId: isContact ? id : linkedId(record) },
          format: FILLED,
          more: isContact
            ? { [raw.id]: id, [`${raw.id}Name`]: '', [CONTACTS]: company && String(company.id) }
            : { [raw.id]: title, [`${raw.id}Name`]: title },
        }
      },
      change(record) {
        const { about, titles } = linkAbout(record)
        return { about, format: FILLED, more: titles }
      },
    },

    ofProject: {
      launch(record) {
        const { raw, inputs, row } = record
        const { id = '', title } = idAndTitle(record)
        return {
          about: { businessId: linkedId(record), fields: raw.project },
          format: { files: filesOf, noAddress: NO_ADDRESS },
          tags: row === undefined ? linkedFileTags(raw, raw.templateName, title) : undefined,
          more: { ...knownName(inputs), [raw.id]: id, [`${raw.id}Name`]: title },
        }
      },
      change(record) {
        const { raw, inputs } = record
        const { about, titles } = linkAbout(record)
        // The fields of rows are listed, too.
        const fields = raw.project?.fields?.flatMap((field) => [field, ...(field.detailFields ?? [])])
        return {
          about: { ...about, fields: raw.project && { ...raw.project, fields } },
          format: { rows: (_, stored) => stored ?? {}, files: filesOf },
          tags: linkedFileTags(raw),
          more: { ...knownName(inputs), ...titles, [raw.id]: '' },
        }
      },
    },
  },

  suite: {
    ofModule: {
      launch(record) {
        const { raw, inputs, row } = record
        const { id = '', title } = idAndTitle(record)
        const isInRow = row !== undefined
        const relations = inputs.filter((each) => isRelation(each) && each.value)
        return {
          about: {
            ...(!isInRow && { businessFields: valuesOf(relations, {}) }),
            ...(isCreatedAtLaunch(raw) && { addCondition: 1 }),
            ...(raw.mode === 'EDIT' && { businessId: id, businessName: title }),
          },
          format: isInRow ? { files: uploaded, isNamed: isRelation } : { isNamed: (each) => relations.includes(each) },
        }
      },
      change(record) {
        const { raw, inputs, loaded } = record
        const isCreated = isCreatedAtLaunch(raw)
        return {
          about: { ...suiteAbout(record), ...(isCreated && { addCondition: raw.addCondition }) },
          // File fields are sent under their own code.
          format: { files: ({ field }) => field.key, isNamed: isRelation },
          more: isCreated ? { bizAttachmentVoList: changedFiles(inputs, loaded), bizAttachmentList: [] } : {},
        }
      },
    },

    ofProject: {
      launch(record) {
        const { raw, inputs, row } = record
        const { project = {}, templateName, workflowConfigId, mode, usedWrokflowId } = raw
        const { id, title } = idAndTitle(record)
        const names = namesOf(nameIn(inputs) ?? (title || (project.workflowName ?? '')))
        const common = {
          format: { files: row === undefined ? uploaded : undefined, isNamed: isAnswer, noAddress: NO_ADDRESS },
          more: names,
        }
        if (mode === 'EDIT')
          return {
            ...common,
            about: {
              businessName: templateName,
              usedWrokflowId: same(usedWrokflowId, id) ? usedWrokflowId : undefined,
              mode,
              businessId: String(workflowConfigId),
              businessFields: {},
            },
            // The form of the stored project is added by `withProjects`.
            wrapped: (data) => ({ ...names, data, id, configId: project.configId }),
          }
        const form = filledForm(inputs, project)
        return {
          ...common,
          about: {
            businessName: templateName,
            usedWrokflowId,
            fields: form,
            ...(isCreatedAtLaunch(raw) && { addCondition: 1 }),
          },
          wrapped: (data) => ({ ...form, ...names, data }),
        }
      },
      change(record) {
        const { raw, inputs, entry, chosen } = record
        const { mode, addCondition, project, workflowConfigId } = raw
        const known = (entry?.data ?? {}) as ProjectForm & Values
        const id = known.id ?? (entry?.businessId || chosen?.id)
        const names = namesOf(nameIn(inputs) ?? known.workflowName ?? chosen?.text ?? '')
        const common = {
          format: {
            // Changes cannot contain rows, except those of a project that was chosen just now.
            rows: (entered: Values[], stored: unknown) => stored ?? entered,
            files: filesOf,
            isNamed: (each: FieldState) => isAnswer(each) || each.field.kind === 'link',
          },
          tags: fileTags(record, id, names.workflowName),
          more: names,
        }
        if (mode === 'EDIT')
          return {
            ...common,
            about: { ...suiteAbout(record), mode, fields: entry?.fields },
            wrapped: (data) => ({ ...names, data, id: String(id ?? ''), configId: known.configId ?? workflowConfigId }),
          }
        const isCreated = isCreatedAtLaunch(raw)
        const ownId = known.formData?.id ?? (isCreated ? id : known.id)
        return {
          ...common,
          about: {
            ...suiteAbout(record),
            ...(isCreated ? { addCondition } : { businessId: '' }),
            fields: entry?.fields ?? project,
          },
          wrapped: (data) => ({ ...known, ...names, id: ownId, data: isCreated ? belongingTo(ownId, data) : data }),
        }
      },
    },
  },
}

// ---- projects

/** The name of a project, if the form contains it. */
const nameIn = (inputs: FieldState[]) =>
  inputs.find(({ field }) => field.key === PROJECT_NAME)?.value as string | undefined
const knownName = (inputs: FieldState[]) => (nameIn(inputs) === undefined ? {} : { workflowName: nameIn(inputs) })
const namesOf = (workflowName: string) => ({ workflowName, workflowTitleName: workflowName })

/** Fills the form of a new project with the user's input. */
function filledForm(inputs: FieldState[], project: ProjectForm): ProjectForm {
  const single = inputs.filter(({ field }) => field.kind !== 'rows')
  const values = valuesOf(single, { files: filesOf, noAddress: NO_ADDRESS })
  const fields = project.fields?.map((raw) => (raw.id in values ? { ...raw, value: values[raw.id] } : raw))
  return { ...project, fields }
}

/** How files in the fields of a project are marked. */
const PROJECT_FILE = { businessCode: WORKFLOWS, fileSource: '字段', uploadMode: '项目字段' }

/** New files of a linked project name the project that they belong to. */
function linkedFileTags({ workflowConfigId }: ApprovalField, templateName = '', title = ''): FileTags {
  const tags = {
    ...PROJECT_FILE,
    fileType: CARRIED_FILE_TYPE.file,
    originName: title,
    data1: workflowConfigId,
    data2: templateName,
    data3: '',
    data4: title,
  }
  return ({ id }) => (id ? {} : tags)
}

/** The files of a changed project name it, except those in rows. Those below a question say more. */
function fileTags({ raw, inputs }: KnownRecord, id: unknown = '', name: string): FileTags {
  const tags = {
    ...PROJECT_FILE,
    data1: raw.configFieldId,
    data2: ` ${raw.templateName ?? ''}`,
    data3: id,
    data4: name,
  }
  const below = { businessId: id, newBusinessId: id, data5: '', data6: '', data7: '', data8: '' }
  const holds = (form: FieldState[], { field }: FieldState) => form.some((each) => each.field === field)
  return ({ showName, dicValue }, each) => {
    const isBelow = inputs.some((question) => holds(question.below, each))
    if (!isBelow && !holds(inputs, each)) return {}
    return {
      ...tags,
      fieldCode: each.field.key,
      fileType: each.field.kind === 'images' ? CARRIED_FILE_TYPE.picture : CARRIED_FILE_TYPE.file,
      ...(isBelow && { ...below, showName: showName || dicValue }),
    }
  }
}

/** Rows and files of an existing project contain its id. */
const belongingTo = (id: unknown, answers: Values): Values =>
  Object.fromEntries(
    Object.entries(answers).map(([key, value]) => [
      key,
      Array.isArray(value)
        ? value.map((each: object) => ({ ...each, data3: id, businessId: id, newBusinessId: id }))
        : value,
    ]),
  )

/** For existing records the server expects file changes: a file with an id is removed, one without is added. */
function changedFiles(inputs: FieldState[], loaded: Values = {}) {
  const old = inputs.flatMap(({ field }) =>
    isAttached(field.kind) ? ((loaded[field.key] ?? []) as BizAttachment[]) : [],
  )
  const kept = filesIn(inputs)
  return [...old.filter((file) => !kept.some((other) => isSameFile(file, other))), ...kept.filter(({ id }) => !id)]
}
