import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

/** Each stands on those before it, and knows nothing of those behind. */
const LAYERS = ['shared', 'host', 'kit', 'fields', 'business']
/** They stand on all layers and reach each other only by page name and event. */
const AREAS = ['shell', 'approval', 'bugs', 'crm', 'files', 'home', 'orders', 'project', 'records', 'task']

const closed = (files, folders, message) => ({
  files: [files],
  rules: { 'no-restricted-imports': ['error', { patterns: [{ group: folders.flatMap((folder) => [`@/${folder}`, `@/${folder}/*`]), message }] }] },
})

export default ts.config(
  { ignores: ['dist/', 'src/vant.d.ts', 'test-results/', 'playwright-report/'] },
  ts.configs.recommended,
  vue.configs['flat/essential'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
  {
    rules: {
      // Pages carry the names that servers, links and other pages know them by.
      'vue/multi-word-component-names': 'off',
      'no-console': 'error',
      'eqeqeq': ['error', 'always', { null: 'ignore' }],
      '@typescript-eslint/consistent-type-imports': 'error',
    },
  },
  ...LAYERS.map((layer, i) => closed(`src/${layer}/**`, [...LAYERS.slice(i + 1), ...AREAS], 'A layer knows nothing of those that stand on it.')),
  ...AREAS.map((area) => closed(`src/${area}/**`, AREAS.filter((other) => other !== area), 'Areas reach each other by page name and event.')),
  closed('server/**', [...LAYERS.slice(1), ...AREAS], 'The server knows only what is shared.'),
  { files: ['server/**', 'tests/**'], rules: { 'no-console': 'off' } },
)
