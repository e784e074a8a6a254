import { shallowReactive } from 'vue'
import { kindOf } from '@/script/components/fields/kinds'
import type { DropDownItem } from '@/script/components/fields/record'
import type { DictionaryItem, FieldConf } from '@/script/fieldConf'
import { ask, succeeded } from '@/script/requests'
import type { Values } from './recordForm'

/** What the relation fields of a form offer. Nobody waits for it: each field fills when its records arrive. */
export function useRelationChoices() {
  const choices = shallowReactive<Record<string, DictionaryItem[]>>({})

  async function load({ formCode, apiRest }: FieldConf) {
    if (!apiRest) return
    const { ret } = await ask.get<DropDownItem[] | null>(apiRest)
    if (succeeded(ret)) choices[formCode] = (ret!.data ?? []).map(({ key, value }) => ({ dicKey: String(key), dicValue: value }))
  }

  return {
    loadChoices: (fields: FieldConf[]) => fields.forEach(load),

    /** The choice that a record holds has its name from there: it may be one that this person could not make. */
    withChoices(field: FieldConf, record?: Values): FieldConf {
      if (kindOf(field) !== 'relation') return field
      const dicKey = String(record?.[field.formCode] ?? '')
      const dicValue = String(record?.[field.tableCode] ?? '')
      const list = choices[field.formCode] ?? []
      const isKnown = !dicKey || !dicValue || dicKey === dicValue || list.some((item) => item.dicKey === dicKey)
      return { ...field, dictionaryList: isKnown ? list : [{ dicKey, dicValue }, ...list] }
    },
  }
}
