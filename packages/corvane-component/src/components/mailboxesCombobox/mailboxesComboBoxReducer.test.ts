/*
 * Runs sequences of actions through the reducer and compares the order of addresses that results.
 * Lists are written as strings with one letter per address, and each sequence starts with no
 * cursor, where typed mailboxes go to the end. The cases pin down where typed and dropped
 * mailboxes land and what becomes of repeats.
 */
import { describe, expect, it } from 'vitest';
import { type ComboboxAction, type ComboboxState, startSymbol } from './comboboxState.ts';
import { mailboxesComboBoxReducer } from './mailboxesComboBoxReducer.ts';

const list = (keys: string) => [...keys].map((addr) => ({ addr, name: '' }));
const keysOf = ({ mailboxes }: ComboboxState) => mailboxes.map(({ addr }) => addr).join('');
const act = (keys: string, ...actions: ComboboxAction[]) =>
  actions.reduce<ComboboxState>(mailboxesComboBoxReducer, {
    mailboxes: list(keys),
    editState: { editInfo: { cursorEmail: undefined } },
  });

const enter = (keys: string, continueEdit = true): ComboboxAction => ({
  type: 'FinishEdit',
  insertValues: list(keys),
  continueEdit,
});
const atStart: ComboboxAction = { type: 'Insert', cursorEmail: startSymbol };
const edit = (targetEmail: string): ComboboxAction => ({ type: 'Edit', targetEmail });

describe('typed mailboxes', () => {
  // In the third row, B at index 1 gives way to x and y, and the cursor moves behind y, so z
  // follows there: AxyzC. In the last row, deleting x removes the tag that the cursor stood
  // behind, which sends y to the end.
  it.each([
    ['go to the end', 'AB', [enter('xy'), enter('z')], 'ABxyz'],
    ['go before the first tag in their order', 'AB', [atStart, enter('x'), enter('yz')], 'xyzAB'],
    [
      'replace the edited tag, then follow it',
      'ABC',
      [edit('B'), enter('xy'), enter('z')],
      'AxyzC',
    ],
    [
      'go to the end after the field was left',
      'AB',
      [edit('A'), enter('x', false), enter('y')],
      'xBy',
    ],
    ['take the edited tag away when there are none', 'ABC', [edit('B'), enter('', false)], 'AC'],
    ['leave the tags that they repeat', 'ABC', [edit('C'), enter('AxxA')], 'ABx'],
    ['stay behind a tag that is gone', 'ABC', [edit('A'), enter('x'), del('x'), enter('y')], 'BCy'],
  ])('%s', (_, before, actions, after) => {
    expect(keysOf(act(before, ...actions))).toBe(after);
  });

  // G is open but no longer in the list. Finishing with G unchanged adds nothing, while a
  // different address, H, counts as new and goes to the end.
  it('do not bring back a tag that its owner replaced while it was open', () => {
    const { editState } = act('AG', edit('G'));
    const replaced = { mailboxes: list('Axy'), editState };
    expect(keysOf(mailboxesComboBoxReducer(replaced, enter('G', false)))).toBe('Axy');
    expect(keysOf(mailboxesComboBoxReducer(replaced, enter('H', false)))).toBe('AxyH');
  });
});

describe('dropped mailboxes', () => {
  // Without a cursor, the position picks the start or the end of the list. The tag at the cursor
  // may itself be dropped: for DA after A, the list splits behind A, both parts lose the dropped
  // tags, and the run goes between them, giving DABC.
  it.each([
    ['ABC', 'xyz', 'B', 'after', 'ABxyzC'],
    ['ABC', 'xy', undefined, 'before', 'xyABC'],
    ['ABC', 'xy', undefined, 'after', 'ABCxy'],
    ['', 'xy', undefined, 'after', 'xy'],
    ['ABC', 'A', 'C', 'after', 'BCA'],
    ['ABC', 'C', 'A', 'after', 'ACB'],
    ['ABCD', 'DA', 'A', 'after', 'DABC'],
    ['ABC', 'CA', undefined, 'before', 'CAB'],
  ] as const)('%s and %s at %s (%s) give %s%s', (before, dropped, cursor, position, after) => {
    const drop = {
      type: 'InsertItem',
      insertValues: list(dropped),
      cursorEmail: cursor,
      insertPosition: position,
    } as const;
    expect(keysOf(act(before, drop))).toBe(after);
  });
});

function del(...targets: string[]): ComboboxAction {
  return { type: 'Delete', targets };
}
