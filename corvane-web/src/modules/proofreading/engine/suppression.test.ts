import { expect, it } from 'vitest';
import { getSuppressedCandidateIds } from './suppression.ts';
import type { EditorProofreadingIssueType } from './types.ts';

type Issue = [id: string, type: EditorProofreadingIssueType, start: number, end: number];

function suppress(issues: Issue[], blockOf = (_id: string) => 'block') {
  const candidates = issues.map(([id, type, start, end]) => ({
    id,
    type,
    correction: '',
    anchor: { blockId: blockOf(id), blockHash: '', original: '', start, end },
  }));
  return [...getSuppressedCandidateIds(candidates)].sort();
}

const grammar = 'GRAMMAR';
const clarity = 'CLARITY';
const capital = 'sentenceInitialCapitalization';

it.each<[string, Issue[], string[]]>([
  [
    'prefers two short issues to one long',
    [
      ['long', grammar, 0, 20],
      ['a', grammar, 0, 3],
      ['b', grammar, 5, 8],
    ],
    ['long'],
  ],
  [
    'prefers the longer one',
    [
      ['a', grammar, 0, 3],
      ['b', grammar, 2, 8],
    ],
    ['a'],
  ],
  [
    'prefers the earlier of equal ones',
    [
      ['a', grammar, 2, 5],
      ['b', grammar, 0, 3],
    ],
    ['b'],
  ],
  [
    'shows issues that touch',
    [
      ['a', grammar, 0, 5],
      ['b', grammar, 5, 10],
    ],
    [],
  ],
  [
    'prefers grammar to several capitals',
    [
      ['a', capital, 0, 3],
      ['b', capital, 5, 8],
      ['c', grammar, 2, 6],
    ],
    ['a', 'b'],
  ],
  [
    'lets a loser hold back nothing',
    [
      ['loser', grammar, 0, 6],
      ['winner', grammar, 5, 15],
      ['capital', capital, 0, 3],
      ['wordy', clarity, 1, 4],
    ],
    ['loser', 'wordy'],
  ],
  [
    'shows clarity issues together, unless something wrong is shown there',
    [
      ['a', clarity, 0, 9],
      ['b', clarity, 5, 12],
      ['c', grammar, 10, 14],
    ],
    ['b'],
  ],
])('%s', (_, issues, suppressed) => {
  expect(suppress(issues)).toEqual(suppressed);
});

it('never holds back an issue because of another block', () => {
  expect(
    suppress(
      [
        ['a', grammar, 0, 5],
        ['b', grammar, 0, 5],
      ],
      (id) => id,
    ),
  ).toEqual([]);
});
