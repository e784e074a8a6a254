/*
 * Binds one project to the shared form logic. Loading fetches the project and derives the fields,
 * the user's right on each, the starting values and whether editing is open at all. `saveThen`
 * relies on that loaded state: it posts the differences from the saved values, makes the posted
 * values the new starting point and then runs the caller's next step.
 */
import { computed } from 'vue'
import { useForm } from '@/business/form/useForm'
import { startingWith } from '@/business/loaded'
import { changesIn, FORMS, projectFields, readProject, rightByField, type FilledForm } from '@/fields/projectFields'
import type { Page } from '@/kit/page'
import { getUserId } from '@/kit/prefs'
import { hasRight, noRoleAuthorityToast } from '@/kit/rights'
import { same, type WorkflowId } from '@/shared/codes'
import { PROJECTS } from '@/shared/modules'
import { PROJECT_NAME, PROJECT_STATE } from '@/shared/nodes'
import { isLeaderType } from '@/shared/taskRights'
import { findProject, type Workflow } from './project'

/** The form of a project with the user's changes. It starts with the project as its window knows it. */
export function useProjectForm(page: Page, id: WorkflowId, known?: Workflow & FilledForm) {
  const mayEdit = hasRight(PROJECTS, 'edit')
  const find = startingWith(known, () => findProject<Workflow & FilledForm>(page, id))

  const form = useForm(
    page,
    async () => {
      const project = await find()
      if (!project) return
      const isArchived = same(project.workflowState, PROJECT_STATE.archived)
      const fields = projectFields(project.fields, FORMS.information, {
        isLeader: isLeaderType(project.power),
        rightOn(raw) {
          const right = rightByField(raw, getUserId() || '', mayEdit)
          // Archiving lowers "W" to "R" and passes other rights on unchanged, so it never widens
          // what a user may do.
          return isArchived && right === 'W' ? 'R' : right
        },
      })
      const values = readProject(fields, project)
      return { project, isOpen: mayEdit && !isArchived, fields, values, isStored: true as const }
    },
    `project ${id}`,
    ({ key }) => (key === PROJECT_NAME ? '项目名称为必填项' : '请完善带*项'),
  )

  /** Whether the user can edit any field. */
  const isOpen = computed(() => !!form.loaded.data.value?.isOpen)

  return {
    ...form,
    isOpen,
    /** Saves the changes, then runs `next` if that succeeded. */
    saveThen: (next: () => void) =>
      form.saving(async () => {
        if (!isOpen.value) return page.toast(noRoleAuthorityToast)
        const values = form.values.value
        // The `!` holds because `isOpen` is true only once a project has loaded.
        const posting = { rules: FORMS.information, owner: form.loaded.data.value!.project }
        const { [PROJECT_NAME]: workflowName, ...data } = changesIn(
          form.fields.value,
          form.saved.value,
          values,
          posting,
        )
        // After a failure the saved values stay as they were, so the same changes are still found
        // on the next attempt.
        if (!(await page.change('Api/workflow/update', { id, data, workflowName }))) return
        // Takes the values read before the request, which are the ones that were posted.
        form.begin(values)
        next()
      }),
  }
}
