import vue from 'eslint-plugin-vue';
import tseslint from 'typescript-eslint';

const typed = { parser: tseslint.parser, project: './tsconfig.json', extraFileExtensions: ['.vue'] };

/** A lost `await` shows a success before there is one. Telling needs the types of everything, which takes a minute: a step of its own in `npm run check`. */
export default tseslint.config(
  ...vue.configs['flat/base'],
  { files: ['**/*.ts'], languageOptions: { parser: tseslint.parser, parserOptions: typed } },
  { files: ['**/*.vue'], languageOptions: { parserOptions: typed } },
  {
    files: ['**/*.{ts,vue}'],
    plugins: { '@typescript-eslint': tseslint.plugin },
    rules: {
      '@typescript-eslint/no-floating-promises': 'error',
      // In a condition it is always true. Whoever calls back a function may well ignore its promise.
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
      // Returned from within a `try`, it fails outside of it.
      '@typescript-eslint/return-await': ['error', 'error-handling-correctness-only'],
    },
  },
);
