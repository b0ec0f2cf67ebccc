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
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
);
