import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { FullConfig, FullResult, Reporter, Suite, TestCase, TestResult } from '@playwright/test/reporter'

/*
 * Compares the app's requests with `requests.txt`, which records the shape of each. Every test attaches the requests
 * that its server received; the reporter compares them at the end of the run. `--reporter` on the command line switches
 * this off.
 */
const RECORDED = 'tests/requests.txt'
/** Outside the test results, which the next run deletes. */
const PROPOSED = 'node_modules/.cache/requests.txt'
const ATTACHMENT = '_requests'

const LEGEND = `What the app sends to its server, as the browser tests see it (recorded by requests.ts).

  key?      is left out at times
  a[].b     the key b of each record in the list a
  {key}     stands for ids as keys
  ?key      belongs to the query of a POST
  POST      alone has no body
  empty     a text without characters
  JSON …    a text that holds JSON
  number    in a query or form: a text of digits
`

/** The path of a key, such as `flows[].id`, with its types. The path of a record itself is empty or ends with a dot. */
type Line = [path: string, types: string[]]
interface Sent {
  operation: string
  lines: Line[]
}

/** Wraps a server's `fetch` to record the app's requests, but not those sent by a test itself. */
export function noteRequests<Rest extends unknown[]>(
  fetch: (request: Request, ...rest: Rest) => Response | Promise<Response>,
) {
  const notes: Promise<Sent | undefined>[] = []
  return {
    fetch(request: Request, ...rest: Rest) {
      if (request.headers.has('sec-fetch-mode') && /^\/+Api\//.test(new URL(request.url).pathname))
        // Cancelled uploads are incomplete.
        notes.push(readRequest(request.clone()).catch(() => undefined))
      return fetch(request, ...rest)
    },
    /** Returns the requests as a test attachment. */
    async attachment() {
      const body = JSON.stringify((await Promise.all(notes)).filter(Boolean))
      return [ATTACHMENT, { body, contentType: 'application/json' }] as const
    },
  }
}

async function readRequest(request: Request): Promise<Sent> {
  const { pathname, searchParams } = new URL(request.url)
  const path = pathname.replace(/^\/+/, '').replace(/\/\d+(?=\/|$)/g, '/{id}')
  const query = fieldsOf(searchParams)
  if (request.method === 'GET') return { operation: `${path}  GET`, lines: linesOf(query) }
  const type = request.headers.get('content-type') ?? ''
  const kind = ['JSON', 'multipart'].find((kind) => type.includes(kind.toLowerCase())) ?? 'form'
  const inQuery = Object.entries(query).map(([key, value]): Line => [`?${key}`, typesOf(value)])
  const json = kind === 'JSON' ? await request.text() : undefined
  if (json === '') return { operation: `${path}  POST`, lines: [['', ['record']], ...inQuery] }
  const body = json ? JSON.parse(json) : fieldsOf(await request.formData())
  return { operation: `${path}  POST ${kind}`, lines: [...linesOf(body), ...inQuery] }
}

const fieldsOf = (fields: URLSearchParams | FormData) =>
  Object.fromEntries([...fields].map(([key, value]) => [key, /^-?\d+(\.\d+)?$/.test(String(value)) ? +value : value]))

/** Parses a list or record that is sent as JSON text. */
function jsonIn(value: unknown): object | undefined {
  if (typeof value !== 'string' || !/^[[{]/.test(value)) return
  try {
    return JSON.parse(value)
  } catch {
    // An ordinary text
  }
}

function typesOf(value: unknown): string[] {
  const json = jsonIn(value)
  if (json) return typesOf(json).map((type) => `JSON ${type}`)
  if (Array.isArray(value))
    return value.length ? value.flatMap(typesOf).map((type) => `list of ${type}`) : ['empty list']
  if (value === null) return ['null']
  if (value === '') return ['empty']
  if (value instanceof File) return ['file']
  return [{ boolean: 'flag', string: 'text', object: 'record' }[typeof value as string] ?? typeof value]
}

/** Approvals return fields and whole projects as the server sent them, so their content is not checked. */
const SENT_BACK = /^(businessData\[\]\.(data\.)?fields|flows\[\]\.showFields\[\]|\{key\}\[\])$/

function linesOf(value: unknown, path = ''): Line[] {
  if (SENT_BACK.test(path)) return []
  const held = jsonIn(value) ?? value
  if (Array.isArray(held)) return held.flatMap((item) => linesOf(item, `${path}[]`))
  if (typeof held !== 'object' || held === null || held instanceof File) return []
  const record = path && `${path}.`
  const typesByPath = new Map<string, string[]>()
  const inner: Line[] = []
  for (const [key, value] of Object.entries(held)) {
    const place = record + key.replace(/^(\d+|[\da-f]{32}(_\d+)?)(?=$|Name$)/, '{key}')
    typesByPath.set(place, [...(typesByPath.get(place) ?? []), ...typesOf(value)])
    inner.push(...linesOf(value, place))
  }
  return [[record, ['record']], ...typesByPath, ...inner]
}

/** Returns the path of the record that contains a key. */
const recordOf = (path: string) => path.slice(0, path.lastIndexOf('.') + 1)

interface Key {
  types: Set<string>
  isOptional: boolean
}
/** The keys of an operation by path. */
type Shape = Map<string, Key>
type Shapes = Map<string, Shape>

function shapesOf(requests: Sent[]): Shapes {
  const lines = new Map<string, Line[]>()
  for (const sent of requests) lines.set(sent.operation, [...(lines.get(sent.operation) ?? []), ...sent.lines])
  return new Map([...lines].map(([operation, lines]) => [operation, shapeOf(lines)]))
}

function shapeOf(lines: Line[]): Shape {
  const times = new Map<string, number>()
  for (const [path] of lines) times.set(path, (times.get(path) ?? 0) + 1)
  const isOptional = (path: string) => times.get(path)! < times.get(recordOf(path))!
  const shape: Shape = new Map()
  for (const [path, types] of lines)
    shape.set(path, { types: new Set([...(shape.get(path)?.types ?? []), ...types]), isOptional: isOptional(path) })
  return shape
}

/**
 * Merges the requests of this run into the recorded shape. A run of few tests is incomplete, so optional keys are kept,
 * but a required key that never occurred is removed.
 */
function merged(recorded: Shape | undefined, seen: Shape): Shape {
  if (!recorded) return seen
  const shape: Shape = new Map()
  for (const [path, key] of recorded) {
    const holder = path.replace(/(\[\])*\.[^.]*$/, '')
    const isGone = holder !== path && !shape.has(holder) && !seen.has(holder)
    if (!isGone && (key.isOptional || !seen.has(recordOf(path)))) shape.set(path, key)
  }
  for (const [path, { types, isOptional }] of seen) {
    const known = recorded.get(path)
    const isSameKind = known && [...types].some((type) => known.types.has(type))
    shape.set(path, {
      types: isSameKind ? new Set([...known.types, ...types]) : types,
      isOptional: isOptional || !!known?.isOptional,
    })
  }
  return shape
}

/** Sorts the keys; those within a record follow the record. */
const byName = <T>(map: Map<string, T>) => {
  const order = (path: string) => path.replace(/\W/g, ' ')
  return [...map].sort(([a], [b]) => (order(a) < order(b) ? -1 : 1))
}

const linesIn = (shape: Shape) =>
  byName(shape)
    .filter(([path]) => path !== recordOf(path))
    .map(([path, { types, isOptional }]) => `  ${path}${isOptional ? '?' : ''}: ${[...types].sort().join(' | ')}`)

const fileOf = (shapes: Shapes) =>
  [LEGEND, ...byName(shapes).map(([operation, shape]) => [operation, ...linesIn(shape), ''].join('\n'))].join('\n')

const readShapes = (file: string): Shapes =>
  new Map(
    file
      .split('\n\n')
      .filter((block) => block.startsWith('Api/'))
      .map((block) => {
        const [operation, ...lines] = block.trim().split('\n')
        const keys = lines.map((line) => /^ {2}(.+?)(\??): (.+)$/.exec(line)!)
        return [
          operation,
          new Map(
            keys.map(([, path, mark, types]) => [path, { types: new Set(types.split(' | ')), isOptional: !!mark }]),
          ),
        ]
      }),
  )

/** The differing lines, grouped by operation. */
const difference = (before: Shapes, after: Shapes) =>
  byName(new Map([...before, ...after])).flatMap(([operation]) => {
    const [old, now] = [before, after].map((shapes) => {
      const shape = shapes.get(operation)
      return shape ? [operation, ...linesIn(shape)] : []
    })
    const changes = [
      ...old.filter((line) => !now.includes(line)).map((line) => `- ${line}`),
      ...now.filter((line) => !old.includes(line)).map((line) => `+ ${line}`),
    ]
    return changes.length && old.length && now.length ? [`  ${operation}`, ...changes] : changes
  })

export default class RequestReporter implements Reporter {
  private requests: Sent[] = []
  private isComplete = false

  onBegin({ rootDir }: FullConfig, suite: Suite) {
    const run = new Set(suite.allTests().map(({ location }) => location.file))
    this.isComplete = readdirSync(rootDir)
      .filter((name) => name.endsWith('.test.ts'))
      .map((name) => join(rootDir, name))
      .every((file) => run.has(file) || readFileSync(file, 'utf8').includes('@alone'))
  }

  /** Failed tests may have sent unusual requests. */
  onTestEnd(_: TestCase, { status, attachments }: TestResult) {
    if (status !== 'passed') return
    for (const { name, body } of attachments) if (name === ATTACHMENT) this.requests.push(...JSON.parse(String(body)))
  }

  async onEnd({ status }: FullResult) {
    // At another moment, the sample data and so the requests differ.
    if (process.env.NOW) return
    const recorded = readShapes(readFileSync(RECORDED, 'utf8'))
    const seen = shapesOf(this.requests)
    const known = new Map(recorded)
    for (const [operation, shape] of seen) known.set(operation, merged(recorded.get(operation), shape))
    const changes = difference(recorded, known)
    const unsent = this.isComplete && status === 'passed' ? difference(known, seen) : []
    if (!changes.length && !unsent.length) return
    mkdirSync(dirname(PROPOSED), { recursive: true })
    writeFileSync(PROPOSED, fileOf(unsent.length ? seen : known))
    if (changes.length) console.log(`\nThe app sends what ${RECORDED} does not list:\n${changes.join('\n')}`)
    if (unsent.length) console.log(`\nNo test sends this any more:\n${unsent.join('\n')}`)
    console.log(`\nIf that is intended: cp ${PROPOSED} ${RECORDED}\n`)
    if (changes.length) return { status: 'failed' as const }
  }
}
