/**
 * Protected storage for a password, encrypted with a key that cannot be exported from the browser. Without HTTPS the
 * browser has no such keys, and nothing is stored.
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
  /** Stores a password and deletes any other, also those of other accounts. */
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
  /** Returns the password of an account, or an empty text. */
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
