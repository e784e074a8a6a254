/** Requests to the server. Pages usually send theirs through `usePage()`, see `requests.ts`. */
import { ajax, upload, type Outcome, type Transfer } from '@/host/network'
import { baseUrl, needsCookies, REQUEST_TIMEOUT, urlOf } from './config'
import { isChange, sendChange } from './changes'
import type { AjaxRet } from './reply'

/** Values of a query or a form. Lists and records are sent as JSON text, missing values are omitted. */
export type Fields = Record<string, unknown>

/** Builds a path with all inserted values URL-encoded: api`Api/user/${id}/findUser`. */
export const api = (texts: TemplateStringsArray, ...values: unknown[]) =>
  texts.reduce((path, text, i) => path + encodeURIComponent(String(values[i - 1] ?? '')) + text)

function formValues(fields: Fields) {
  const values = new URLSearchParams()
  for (const [key, value] of Object.entries(fields)) {
    if (value !== undefined && value !== null)
      values.set(key, typeof value === 'object' ? JSON.stringify(value) : String(value))
  }
  return values
}

const withQuery = (path: string, query: Fields) => {
  const values = String(formValues(query))
  return values ? path + (path.includes('?') ? '&' : '?') + values : path
}

const send = <T>(path: string, request: () => Promise<Outcome<AjaxRet<T>>>): Promise<Outcome<AjaxRet<T>>> =>
  isChange(path) ? sendChange(request) : request()

/**
 * Sends requests without notifying the user of failures. `json` without a body sends none. Changes whose reply is lost
 * are explained in `changes.ts`.
 */
export const http = {
  get: <T>(path: string, query: Fields = {}, cache?: RequestCache) =>
    send<T>(path, () => ajax({ url: urlOf(withQuery(path, query)), timeout: REQUEST_TIMEOUT, cache })),
  form: <T>(path: string, fields: Fields = {}) =>
    send<T>(path, () => ajax({ url: urlOf(path), method: 'post', body: formValues(fields), timeout: REQUEST_TIMEOUT })),
  json: <T>(path: string, body?: unknown) =>
    send<T>(path, () =>
      ajax({
        url: urlOf(path),
        method: 'post',
        headers: { 'content-type': 'application/json' },
        body: JSON.stringify(body),
        timeout: REQUEST_TIMEOUT,
      }),
    ),
  upload: <T>(path: string, form: FormData, transfer?: Transfer): Promise<Outcome<AjaxRet<T>>> =>
    upload(urlOf(path), form, { ...transfer, withCredentials: needsCookies(baseUrl()) }),
}
