/*
 * Holds the program to its own structure: which folder may import from which, where browser
 * globals may be named, and which syntax is refused. `border` builds one block for a folder, and
 * the exported list puts such blocks after the strict TypeScript and recommended Vue sets. ESLint
 * lays the blocks that match a file over one another in order, so exceptions stand after what they
 * lift.
 */
import vue from 'eslint-plugin-vue';
import tseslint from 'typescript-eslint';

/**
 * Calls run one way: page → component or mixin → api and utils → platform, and both sides of the network share `contract/` only. Types may
 * be taken from what is named in `typesOnly`.
 */
const border = (folder, forbidden, message, typesOnly = []) => {
  const group = (names) => names.map((name) => `**/${name}/**`);
  const patterns = [{ group: group(forbidden), message }];
  // A pattern of its own, as `allowTypeImports` holds for a whole group: `app/utils` may import a
  // type from `mixins`, but a value from there is an error.
  if (typesOnly.length > 0) patterns.push({ group: group(typesOnly), message, allowTypeImports: true });
  // Where two blocks set this rule, the later options replace the earlier ones. `app/api/x.ts`
  // matches both `app` and `app/{api,utils}`, so the second must name `server` again.
  return {
    files: [`${folder}/**/*.{ts,vue}`],
    rules: { '@typescript-eslint/no-restricted-imports': ['error', { patterns }] },
  };
};

/**
 * Becomes one entry for each global, such as `{ name: 'fetch', message }`. The rule reports the
 * global itself, not a local variable of the same name.
 */
const browserOnly =
  'window document localStorage sessionStorage navigator location history indexedDB fetch XMLHttpRequest Audio'
    .split(' ')
    .map((name) => ({ name, message: 'Only platform/ touches the browser: use the phone it makes of it.' }));

/**
 * The typo rule compares component options with these names: `onShw` is one edit from `onShow` and
 * is reported. A new page event has to be added here to be covered.
 */
const pageEvents = 'onLoad onShow onReady onHide onUnload onBackPress onTabClose onResize onShareRequest'.split(' ');

/**
 * Catches `{ ...{ a: 1 } }` only where the literal is spread directly; a conditional `...(ok && {
 * a: 1 })` passes.
 */
const spreadLiteral = {
  selector: 'ObjectExpression > SpreadElement > ObjectExpression',
  message: 'Write the properties themselves: a spread tells the reader of a merge.',
};

/** Of what ships: a block for development alone is no part of it. */
const awaitAtTop = {
  selector:
    ":matches(AwaitExpression, ForOfStatement[await=true]):not(:function *, IfStatement[test.operator='!=='][test.right.value='production'] *)",
  message: 'iPhones hand out pages that have not run yet once a module of the app awaits at its top.',
};

/**
 * `no-restricted-syntax` is set twice, and for code that ships the second setting replaces the
 * first, so `spreadLiteral` is repeated beside `awaitAtTop`. Moved above the rules they switch
 * off, the blocks for `RichText.vue` and the tests would have no effect.
 */
export default tseslint.config(
  { ignores: ['dist', 'node_modules', 'public', 'content', '.artifacts'] },
  ...tseslint.configs.strict,
  ...vue.configs['flat/recommended'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: tseslint.parser } },
  },
  {
    rules: {
      '@typescript-eslint/consistent-type-imports': ['error', { fixStyle: 'inline-type-imports' }],
      '@typescript-eslint/no-non-null-assertion': 'off',
      '@typescript-eslint/no-empty-function': 'off',
      '@typescript-eslint/no-invalid-void-type': 'off',
      '@typescript-eslint/no-dynamic-delete': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      eqeqeq: 'error',
      'no-restricted-syntax': ['error', spreadLiteral],
      // Pages are named by their place, icons and the logo by what they are.
      'vue/multi-word-component-names': 'off',
      // What is shown as HTML goes through the platform's rich text.
      'vue/no-v-html': 'error',
      'vue/no-restricted-syntax': [
        'error',
        {
          selector: "VAttribute[directive=true][key.argument.name='src'] ~ VAttribute[key.name='loading']",
          message: 'Vue sets attributes in their order: a picture that gets its source first is fetched at once.',
        },
      ],
      // A page event that is written wrongly never comes.
      'vue/no-potential-component-option-typo': ['error', { presets: ['vue'], custom: pageEvents, threshold: 2 }],
      'vue/require-default-prop': 'off',
      'vue/one-component-per-file': 'off',
    },
  },
  {
    files: ['{app,platform,contract}/**/*.{ts,vue}'],
    ignores: ['**/*.test.ts'],
    rules: { 'no-restricted-syntax': ['error', spreadLiteral, awaitAtTop] },
  },
  { files: ['platform/view/RichText.vue'], rules: { 'vue/no-v-html': 'off' } },
  // Prettier lays out the templates.
  {
    files: ['**/*.vue'],
    rules: Object.fromEntries(
      Object.keys(vue.rules)
        .filter((rule) =>
          /indent|newline|spacing|max-attributes|html-self-closing|closing-bracket|quotes|attributes-order/.test(rule),
        )
        .map((rule) => [`vue/${rule}`, 'off']),
    ),
  },
  border('app', ['server'], 'The app asks the back end by its API.'),
  border('app/{components,mixins}', ['server', 'pages'], 'What pages share knows none of them.'),
  border(
    'app/{api,utils}',
    ['server', 'pages', 'components'],
    'Rules and requests know nothing of what is on the screen.',
    ['mixins'],
  ),
  {
    files: ['app/testing/**', 'app/**/*.test.ts', 'app/**/testing.ts'],
    rules: { '@typescript-eslint/no-restricted-imports': 'off' },
  },
  border('platform', ['app', 'server', 'contract'], 'The platform knows nothing of the app that runs on it.'),
  border('server', ['app', 'platform'], 'The back end knows its clients by their requests.'),
  border('contract', ['app', 'platform', 'server'], 'The contract stands by itself.'),
  {
    files: ['app/**/*.{ts,vue}'],
    ignores: ['app/main.ts', 'app/testing/**', '**/*.test.ts'],
    rules: {
      'no-restricted-globals': ['error', ...browserOnly],
      'no-restricted-properties': [
        'error',
        { property: 'toLocaleString', message: 'Its first call takes longer than drawing a page: use `grouped`.' },
      ],
    },
  },
);
