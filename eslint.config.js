import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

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
  { files: ['server/**', 'tests/**'], rules: { 'no-console': 'off' } },
)
