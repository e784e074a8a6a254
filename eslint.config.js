import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

/** The shared layers. Each may import only the ones before it. */
const LAYERS = ['shared', 'host', 'kit', 'fields', 'business']
/** Areas may import all layers. They reach each other only by page name and event. */
const AREAS = [
  'shell',
  'approval',
  'bugs',
  'crm',
  'files',
  'fixtures',
  'home',
  'orders',
  'project',
  'records',
  'reports',
  'task',
]

const without = (files, group, message) => ({
  files: [files],
  rules: { 'no-restricted-imports': ['error', { patterns: [{ group, message }] }] },
})
const closed = (files, folders, message) =>
  without(
    files,
    folders.flatMap((folder) => [`@/${folder}`, `@/${folder}/*`]),
    message,
  )

/** Codes of modules, rights, dictionary values and approvals. Tests and samples may contain them literally. */
const CODE = '(999|10\\d{2,3}|200[12]|10\\d{6}|10\\d{10}|AP29\\d{4}|FQR|SPR|CSR)'
const codes = [`Literal[value=/^${CODE}$/]`, `Property > Literal.key[raw=/^${CODE}$/]`].map((selector) => ({
  selector,
  message: 'Codes have names: take this one from `shared/`.',
}))

/** The type `ServerTime` prevents most other uses of a time as it came from the server. */
const TIME = 'MemberExpression[property.name=/(Time|Date)$/]'
const asRead = (selector) => ({
  selector,
  message: 'Servers write times in several notations: use the functions of `shared/dates.ts`.',
})
const times = [
  'ImportDeclaration[source.value="dayjs"]',
  'NewExpression[callee.name="Date"][arguments.length=1]',
  `BinaryExpression[operator=/^[<>]/] > ${TIME}`,
].map(asRead)
const shownTimes = asRead(`VElement > VExpressionContainer > ${TIME}`)

const restricted = (files, syntax, shown = []) => ({
  files: [files],
  ignores: ['src/shared/**', '**/*.test.ts', 'src/shell/field_gallery.vue'],
  rules: { 'no-restricted-syntax': ['error', ...syntax], 'vue/no-restricted-syntax': ['error', ...shown] },
})

/** The folders of approvals that each of them must not know, because they build on it or stand beside it. */
const APPROVAL = {
  form: ['flow', 'launch', 'decision'],
  flow: ['launch', 'decision'],
  launch: ['decision'],
  decision: ['launch'],
}

const NOT_SHARED = ['@/*', '!@/shared']

export default ts.config(
  { ignores: ['dist/', 'test-results/', 'playwright-report/'] },
  ts.configs.recommended,
  vue.configs['flat/essential'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
  {
    rules: {
      // Pages have the names that servers, links and other pages use.
      'vue/multi-word-component-names': 'off',
      'no-console': 'error',
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      '@typescript-eslint/consistent-type-imports': 'error',
      // Areas extend `PageParams` in this way.
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'with-single-extends' }],
    },
  },
  ...LAYERS.map((layer, i) =>
    closed(`src/${layer}/**`, [...LAYERS.slice(i + 1), ...AREAS], 'A layer knows nothing of those that stand on it.'),
  ),
  ...AREAS.map((area) =>
    closed(
      `src/${area}/**`,
      AREAS.filter((other) => other !== area),
      'Areas reach each other by page name and event.',
    ),
  ),
  ...Object.entries(APPROVAL).map(([folder, unknown]) =>
    without(
      `src/approval/${folder}/**`,
      [
        ...AREAS.filter((area) => area !== 'approval').map((area) => `@/${area}/**`),
        ...unknown.map((each) => `../${each}/*`),
      ],
      'In approvals, launches and decisions build on the flow, and this on the form.',
    ),
  ),
  without('server/**', NOT_SHARED, 'The server knows only what is shared.'),
  without(
    'server/store/**',
    [...NOT_SHARED, '../data', '../data/*', '../api', '../api/*'],
    'The store knows no data and no operations.',
  ),
  without('server/data/**', [...NOT_SHARED, '../api', '../api/*'], 'Sample data know the store, and no operations.'),
  { files: ['server/**', 'tests/**'], rules: { 'no-console': 'off' } },
  restricted('{server,src}/**', codes),
  restricted('src/!(host)/**', [...codes, ...times], [shownTimes]),
)
