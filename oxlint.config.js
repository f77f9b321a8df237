/** The folders of src from the bottom up: each builds on those before it, never on those after it. */
const folders = [
  'records',
  'config',
  'utils',
  'store',
  'i18n',
  'shell',
  'protocol',
  'services',
  'devices',
  'composables',
  'components',
  'layout',
  'views',
  'router',
];

/**
 * Matches a name as a whole path segment: 'utils' and 'utils/x', but not 'utilsExtra'.
 */
const anyOf = (names) => `(${names.join('|')})(/|$)`;

/**
 * Makes one override per folder from its place in the list. For 'store', level 3, '@/i18n' up to
 * '@/router' are refused while '@/utils' passes. Relative paths such as '../i18n/x' are refused in
 * every folder, or they would get round that order. The last folder has none above it and gets the
 * relative rule alone.
 */
const roadOfImports = folders.map((folder, level) => {
  const above = folders.slice(level + 1);
  const patterns = [
    {
      regex: `^(\\.\\./)+${anyOf([...folders, 'locales', 'styles'])}`,
      message: 'Import from another folder of src by its name: @/...',
    },
    ...(above.length > 0
      ? [
          {
            regex: `^@/${anyOf(above)}`,
            message: 'That folder builds on this one, not the other way round.',
          },
        ]
      : []),
  ];
  return { files: [`src/${folder}/**`], rules: { 'no-restricted-imports': ['error', { patterns }] } };
});

/**
 * Later overrides win, so the entry for tests must follow roadOfImports to lift its limits.
 */
export default {
  plugins: ['typescript', 'import', 'unicorn', 'vue', 'promise'],
  categories: { correctness: 'error', suspicious: 'warn' },
  rules: {
    'import/no-cycle': 'error',
    'import/no-unassigned-import': 'off',
    'typescript/no-explicit-any': 'error',
    eqeqeq: 'error',
    'no-await-in-loop': 'off',
    'no-shadow': 'off',
    'unicorn/consistent-function-scoping': 'off',
  },
  overrides: [
    ...roadOfImports,
    { files: ['**/*.test.ts', '**/testSupport.ts'], rules: { 'no-restricted-imports': 'off' } },
  ],
  ignorePatterns: ['dist', 'node_modules'],
};
