import js from '@eslint/js';
import angular from 'angular-eslint';
import { defineConfig, globalIgnores } from 'eslint/config';
import tseslint from 'typescript-eslint';

export default defineConfig(
  globalIgnores(['dist*', '.angular', '.generated', 'test-results']),
  { files: ['**/*.ts'], extends: [js.configs.recommended, tseslint.configs.recommended],
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: { 'one-var': ['error', { const: 'never' }], '@typescript-eslint/no-floating-promises': 'error', '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }] } },
  { files: ['src/**/*.ts'], extends: [angular.configs.tsRecommended], processor: angular.processInlineTemplates,
    rules: { '@angular-eslint/prefer-standalone': 'off',
      '@angular-eslint/no-output-on-prefix': 'off' /* templates of sites know these names */ } },
  { files: ['e2e/**/*.ts'], rules: { 'no-empty-pattern': ['error', { allowObjectPatternsAsParameters: true }] } }, // fixtures must take `{}`
  { files: ['src/**/*.html'], extends: [angular.configs.templateRecommended] },
);
