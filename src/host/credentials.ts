/**
 * Protected storage for a password: encrypted under a key that the browser keeps and never hands out.
 * Where the browser offers none (an address without HTTPS), nothing is kept.
 */
const DATABASE = 'velmor-credentials'

function withStore<T>(mode: IDBTransactionMode, work: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const open = indexedDB.open(DATABASE, 1)
    open.onupgradeneeded = () => open.result.createObjectStore('kept')
    open.onerror = () => reject(open.error)
    open.onsuccess = () => {
      const request = work(open.result.transaction('kept', mode).objectStore('kept'))
      request.onsuccess = () => resolve(request.result)
      request.onerror = () => reject(request.error)
      request.transaction!.oncomplete = () => open.result.close()
    }
  })
}

async function secretKey(): Promise<CryptoKey> {
  const kept = await withStore<CryptoKey | undefined>('readonly', (store) => store.get('key'))
  if (kept) return kept
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
  await withStore('readwrite', (store) => store.put(key, 'key'))
  return key
}

interface Encrypted {
  iv: Uint8Array<ArrayBuffer>
  data: ArrayBuffer
}
const keyOf = (account: string) => `account:${account}`
const all = () => IDBKeyRange.bound(keyOf(''), keyOf('\uffff'))

export const credentials = {
  /** Takes the place of whatever was kept before, under any account. */
  async write(account: string, password: string) {
    if (!crypto.subtle) return
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const data = await crypto.subtle.encrypt(
      { name: 'AES-GCM', iv },
      await secretKey(),
      new TextEncoder().encode(password),
    )
    await withStore('readwrite', (store) => {
      store.delete(all())
      return store.put({ iv, data } satisfies Encrypted, keyOf(account))
    })
  },
  /** The password kept under the account; the empty text when there is none. */
  async read(account: string): Promise<string> {
    if (!crypto.subtle) return ''
    const sealed = await withStore<Encrypted | undefined>('readonly', (store) => store.get(keyOf(account)))
    if (!sealed) return ''
    return new TextDecoder().decode(
      await crypto.subtle.decrypt({ name: 'AES-GCM', iv: sealed.iv }, await secretKey(), sealed.data),
    )
  },
  async clear() {
    await withStore('readwrite', (store) => store.delete(all()))
  },
}
