/** The records of a form, as far as launches and decisions send them alike. */
import { loadedIn, type Linked, type Values } from '@/fields/field'
import type { FieldState } from '@/fields/fieldStates'
import { dataOf } from '@/kit/reply'
import type { Page } from '@/kit/page'
import { PROJECT_FILE_TYPE } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import { moduleIn, type ApprovalField, type ProjectForm, type RecordEntry } from '../approval'
import { CHOSEN, COMPANY } from './recordValues'
import { filesOf, isMasked, valuesAndFiles, withUnchangedBelow, type FileTags, type Format } from './sentValues'

/** The parts of a record within the form. */
export interface EnteredRecord {
  raw: ApprovalField
  module: string
  /** Its fields, without those in which the record itself is chosen. */
  inputs: FieldState[]
  /** The values of an existing record without the user's changes. */
  loaded?: Values
  chosen?: Linked
  /** For a contact: the company through which it was chosen. */
  company?: Linked
}

/** What a request contains of a record, besides the keys that all have. */
export type EntryContent = Partial<RecordEntry> & { data: Values }

export function enteredRecord({ field, value, below }: FieldState): EnteredRecord {
  const raw = field.raw as ApprovalField
  const loaded = loadedIn(value)
  const heldIn = (key: string) => below.find((each) => each.field.key === key)?.value as Linked | undefined
  return {
    raw,
    module: moduleIn(raw),
    inputs: withUnchangedBelow(
      below.filter((each) => each.field.raw && !isMasked(each)),
      loaded,
    ),
    loaded,
    chosen: heldIn(CHOSEN),
    company: heldIn(COMPANY),
  }
}

export const isRelation = ({ field }: FieldState) => field.kind === 'relation'

/** Returns the values that a link shows of its record, without empty ones. */
export const linkValues = (inputs: FieldState[], stored: Values) =>
  valuesAndFiles(inputs, { stored, onlyFilled: true, isNamed: isRelation })
/** Returns the values of a record that a suite saves. Related records are also sent by name. */
export const suiteValues = (inputs: FieldState[], stored: Values, more: Format) =>
  valuesAndFiles(inputs, { stored, isNamed: isRelation, ...more })
/** Returns the values of a project's form. Files are also among the values. */
export const projectFormValues = (inputs: FieldState[], stored: Values, more: Format) =>
  valuesAndFiles(inputs, { stored, files: filesOf, ...more })

/** The name of a project, if the form contains it. */
export const nameIn = (inputs: FieldState[]) =>
  inputs.find(({ field }) => field.key === PROJECT_NAME)?.value as string | undefined
export const knownName = (inputs: FieldState[]) =>
  nameIn(inputs) === undefined ? {} : { workflowName: nameIn(inputs) }
export const namesOf = (workflowName: string) => ({ workflowName, workflowTitleName: workflowName })

/** Marks files as those of a project's fields, so that they appear among the project's files. */
export const PROJECT_FILE = { businessCode: WORKFLOWS, fileSource: '字段', uploadMode: '项目字段' }

/** New files of a linked project name the project that they belong to. */
export function linkedFileTags({ workflowConfigId }: ApprovalField, templateName = '', title = ''): FileTags {
  const tags = {
    ...PROJECT_FILE,
    fileType: PROJECT_FILE_TYPE.file,
    originName: title,
    data1: workflowConfigId,
    data2: templateName,
    data3: '',
    data4: title,
  }
  return ({ id }) => (id ? {} : tags)
}

/** Adds the stored project's form to each entry that changes a project. Returns `undefined` if one fails to load. */
export async function withProjects(page: Page, entries: RecordEntry[]) {
  const all = await Promise.all(
    entries.map(async (entry) => {
      const id = (entry.data as ProjectForm)?.id
      if (!same(entry.businessCode, WORKFLOWS) || entry.mode !== 'EDIT' || !id) return entry
      const fields = await dataOf(
        page.ajaxPostJson<ProjectForm>('Api/workflow/get', {
          id: (entry.fields as ProjectForm | undefined)?.id ?? id,
          conditionValue: 3,
          taskParam: null,
        }),
      )
      return fields && { ...entry, fields }
    }),
  )
  return all.every((entry) => !!entry) ? all : undefined
}
