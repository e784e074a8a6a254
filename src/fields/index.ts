import { h, nextTick, type FunctionalComponent } from 'vue'
import FormField from './FormField.vue'
import { TAGS, type Tag } from './tags'

const tagged = (tag: Tag): FunctionalComponent => {
  const [kind, family] = TAGS[tag]
  const component: FunctionalComponent = (props) => h(FormField, { ...props, kind, family })
  return Object.assign(component, { displayName: tag, inheritAttrs: false })
}

/**
 * The field components under the tags that forms place them by: `defineOptions({ components: fields })`.
 * A form that walks a list of fields places `FormField` instead, which finds out the kind by itself.
 */
export const fields = Object.fromEntries((Object.keys(TAGS) as Tag[]).map((tag) => [tag, tagged(tag)]))

/** After a check: brings the first field that is wrong into sight. */
export async function showFirstWrong(form?: HTMLElement) {
  await nextTick()
  form?.querySelector('.form-field.wrong')?.scrollIntoView({ block: 'center', behavior: 'smooth' })
}

export { FormField }
