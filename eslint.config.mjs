/*
 * Sets up linting as a list of entries, each for some file patterns. When several entries match a
 * file and set the same rule, the last one wins with its whole options; nothing is merged. The
 * entries that limit imports therefore go from wide folders to narrow ones, and the exemptions
 * come after them.
 */
import js from '@eslint/js';
import angular from 'angular-eslint';
import { defineConfig, globalIgnores } from 'eslint/config';
import tseslint from 'typescript-eslint';

/**
 * What is built on what: `addons` → `core/features` → `core` → `device`, `protocol`. Services may be called in any
 * direction, and types cost nothing.
 */
const neverImport = (names) => ({
  '@typescript-eslint/no-restricted-imports': [
    'error',
    {
      patterns: [
        {
          regex: `^(@|\\.\\.(/\\.\\.)*)/${names}`,
          allowTypeImports: true,
          message: 'This is built on the file that imports it: see "What lives where" in docs/architecture.md.',
        },
      ],
    },
  ],
});

/**
 * For a file in `src/core/features`, `@/addons/badges/constants` is refused, while
 * `@/addons/badges/services/badges` passes, because the lookahead spares what lies under
 * `services`. Paths under `services/database` are refused again. Such a file also matches the
 * entry for `src/core`, whose pattern bans other features too, so the entry for features must stay
 * below it.
 */
export default defineConfig(
  globalIgnores(['dist*', '.angular', '.generated', 'test-results']),
  {
    files: ['**/*.ts'],
    extends: [js.configs.recommended, tseslint.configs.recommended],
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: {
      'one-var': ['error', { const: 'never' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/prefer-standalone': 'off',
      '@angular-eslint/no-output-on-prefix': 'off' /* templates of sites know these names */,
    },
  },
  { files: ['src/device/**/*.ts', 'src/protocol/**/*.ts'], rules: neverImport('(app|core|addons)/') },
  { files: ['src/core/**/*.ts'], rules: neverImport('(app|addons|(core/)?features)/(?!.*/services(/(?!database)|$))') },
  { files: ['src/core/features/**/*.ts'], rules: neverImport('(app|addons)/(?!.*/services(/(?!database)|$))') },
  {
    files: [
      'src/core/core.module.ts', // joins the features to the app
      'src/core/features/compile/services/*.ts', // templates and scripts of sites reach everything
      '**/*.spec.ts',
      '**/testing/**',
      '**/testing.ts',
    ],
    rules: { '@typescript-eslint/no-restricted-imports': 'off' },
  },
  // fixtures must take `{}`
  { files: ['e2e/**/*.ts'], rules: { 'no-empty-pattern': ['error', { allowObjectPatternsAsParameters: true }] } },
  { files: ['src/**/*.html'], extends: [angular.configs.templateRecommended] },
);
