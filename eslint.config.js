import vue from 'eslint-plugin-vue'
import typescript from 'typescript-eslint'

export default typescript.config(
  { ignores: ['dist/', 'node_modules/'] },
  typescript.configs.recommended,
  vue.configs['flat/essential'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: typescript.parser } },
    rules: {
      'vue/multi-word-component-names': 'off',
      // What the browser calls an element is the framework's own control here.
      'vue/no-reserved-component-names': 'off',
      'no-restricted-syntax': ['error', {
        selector: 'CallExpression[callee.name="onShow"] > :matches(Identifier.arguments, ArrowFunctionExpression[body.type="CallExpression"])',
        message: 'Use reloadOnShow: coming back from the camera or the album must not undo what was chosen.',
      }],
    },
  },
  {
    rules: {
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_', ignoreRestSiblings: true }],
      '@typescript-eslint/no-unused-expressions': ['error', { allowShortCircuit: true, allowTernary: true }],
      'eqeqeq': ['error', 'always', { null: 'ignore' }],
      'no-restricted-globals': ['error', 'event', 'name'],
      'prefer-const': 'error',
    },
  },
)
