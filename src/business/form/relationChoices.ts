import { shallowReactive } from 'vue'
import { kindOf } from '@/fields/kinds'
import type { DropDownItem, FieldRecord } from '@/fields/record'
import type { DictionaryItem, FieldConf } from '@/shared/fieldConf'
import { ask, succeeded } from '@/kit/requests'
import type { Values } from './recordForm'

/** What the relation fields of a form offer. Nobody waits for it before they want to choose. */
export function useRelationChoices() {
  const choices = shallowReactive<Record<string, DictionaryItem[]>>({})
  /** What has been asked for and is not there yet, by form code. */
  const underWay = new Map<string, Promise<void>>()

  async function askFor({ formCode, apiRest }: FieldConf) {
    const { ret } = await ask.get<DropDownItem[] | null>(apiRest!)
    underWay.delete(formCode)
    // Who may not see the records is offered none; without a reply it stays open what there is.
    if (ret) choices[formCode] = (succeeded(ret) && ret.data || []).map(({ key, value }) => ({ dicKey: String(key), dicValue: value }))
  }

  function load(field: FieldConf) {
    if (!field.apiRest) return
    const request = underWay.get(field.formCode) ?? askFor(field)
    underWay.set(field.formCode, request)
    return request
  }

  return {
    loadChoices: (fields: FieldConf[]) => fields.forEach(load),

    /** The choice that a record holds has its name from there: it may be one that this person could not make. */
    withChoices(field: FieldConf, record?: Values): FieldConf & Pick<FieldRecord, 'loadOptions'> {
      if (kindOf(field) !== 'relation') return field
      const dicKey = String(record?.[field.formCode] ?? '')
      const dicValue = String(record?.[field.tableCode] ?? '')
      const list = choices[field.formCode] ?? []
      const loadOptions = field.apiRest && !choices[field.formCode] ? () => load(field) : undefined
      const isKnown = !dicKey || !dicValue || dicKey === dicValue || list.some((item) => item.dicKey === dicKey)
      return { ...field, loadOptions, dictionaryList: isKnown ? list : [{ dicKey, dicValue }, ...list] }
    },
  }
}
