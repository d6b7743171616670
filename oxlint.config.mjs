/** The folders of `src`, from top to bottom. Each may import what stands below it, and its neighbours in a row. */
const HOUSE = [
  ['app'],
  ['pages'],
  ['bitget'],
  ['strategy'],
  ['activity'],
  ['account'],
  ['market'],
  ['assistant', 'help', 'update'],
  ['session'],
  ['api', 'ui', 'charts'],
  ['locale'],
  ['platform'],
]

/** The rooms of `src/strategy`, likewise. Its loose files stand below all of them. */
const ROOMS = [
  'rangeGrid',
  'start',
  'wizard',
  'editing',
  'own',
  'create',
  'performance',
  'ai',
  'backtest',
  'entryFilters',
  'logs',
  'signals',
  'header',
  'list',
  'poster',
  'settings',
  'trades',
  'card',
  'access',
  'risk',
  'record',
]

const fromHouse = (folders) => `^@/(${folders.flat().join('|')})(/|$)`
const fromRooms = (rooms) => `^(@/strategy|[./]*[.])/(${rooms.join('|')})/`

const houseGuards = HOUSE.flatMap((row, at) =>
  row.flatMap((folder) => guard(folder, fromHouse(HOUSE.slice(0, at)))),
)
const aboveStrategy = fromHouse(
  HOUSE.slice(
    0,
    HOUSE.findIndex((row) => row.includes('strategy')),
  ),
)
const roomGuards = [
  ...guard('strategy', aboveStrategy, fromRooms(ROOMS)),
  ...ROOMS.flatMap((room, at) => guard(`strategy/${room}`, aboveStrategy, fromRooms(ROOMS.slice(0, at)))),
]

/** Refuses these imports in a folder, also if they bring only types or load later. The last guard of a file counts. */
function guard(folder, ...refused) {
  return [
    refuse(`src/${folder}/**`, refused),
    // Components don't read replies.
    refuse(`src/${folder}/**/*.vue`, [...refused, '^@/api/(fields|reply)$']),
  ]
}

function refuse(files, patterns) {
  const rule = ['error', { patterns: patterns.map((regex) => ({ regex })) }]
  return { files: [files], rules: { 'no-restricted-imports': rule } }
}

export default {
  plugins: ['typescript', 'import', 'unicorn', 'oxc', 'vue', 'vitest'],
  categories: { correctness: 'error', suspicious: 'warn' },
  rules: {
    'import/no-cycle': 'error',
    'import/no-unassigned-import': 'off',
    'no-shadow': 'off',
    'no-underscore-dangle': 'off',
    'unicorn/no-array-sort': 'off',
    'unicorn/no-array-reverse': 'off',
    'typescript/no-explicit-any': 'error',
    'no-console': ['error', { allow: ['info', 'warn', 'error'] }],
  },
  overrides: [
    ...houseGuards,
    ...roomGuards,
    { files: ['sandbox/**', 'scripts/**', 'e2e/**', 'bench/**'], rules: { 'no-console': 'off' } },
  ],
  ignorePatterns: ['dist', 'node_modules'],
}
