import { expect, test } from 'vitest';
import { fuzzyMatch } from '../suggestions/fuzzyMatch';
import { groupSlashCommands, rankSlashCommands } from './rankSlashCommands';
import { SLASH_COMMANDS } from './slashCommands';

/** The commands that the expected orders below were made with. New ones may be anywhere between them. */
const NAMES = ['files', 'apps', 'web', 'committee', 'clear', 'settings', 'apikey', 'theme'];
const commands = SLASH_COMMANDS.filter(({ name }) => NAMES.includes(name));

test.each([
  ['settings', 's', 20.95],
  ['search', 's', 21.25],
  ['add files', 'ad', 39 - 0.05],
])('"%s" matches "%s" with a score of %d', (text, query, score) => {
  expect(fuzzyMatch(query, text)?.score).toBeCloseTo(score);
});

test.each<[query: string, names: string[]]>([
  ['s', ['settings', 'web', 'apps', 'files', 'apikey', 'clear', 'theme', 'committee']],
  ['dark', ['theme']],
  ['zzz', []],
])('"%s" finds %j', (query, names) => {
  expect(rankSlashCommands(commands, query).map(({ command }) => command.name)).toEqual(names);
});

test('only matches in visible texts are highlighted', () => {
  expect(rankSlashCommands(commands, 'ad')[0]).toMatchObject({
    command: { name: 'files' },
    labelIndices: [0, 1],
  });
  const [byAlias] = rankSlashCommands(commands, 'key');
  expect(byAlias).toEqual({ command: commands.find(({ name }) => name === 'apikey'), score: expect.any(Number) });
});

test('up to three recent commands are listed above the categories, and unknown ones are skipped', () => {
  const all = rankSlashCommands(commands, ' ');
  const groups = groupSlashCommands(all, ['theme', 'gone', 'web', 'files', 'clear']);
  expect(groups.map(({ items }) => items.map(({ command }) => command.name))).toEqual([
    ['theme', 'web', 'files'],
    ['files', 'apps', 'web', 'committee', 'clear'],
    ['settings', 'apikey', 'theme'],
  ]);
});
