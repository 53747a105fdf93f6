/*
 * Checks the navigation model on one small fixture: how the tree is built and reused, how a target
 * is selected, how rows expand, and where drops and steps lead. The shared `model` is built once
 * from `createData` and serves both as the subject and as the previous tree. Expected trees are
 * written as compact strings made by `outline`.
 */
import type { IFolderNavItem, ITagNavItem, NavigationValue } from 'corvane-core-sdk';
import { describe, expect, it } from 'vitest';
import { getTipsNumString } from '#web/utils/strings.ts';
import { findStep } from '../commands/orderCommands.ts';
import {
  isMailDropValid,
  resolveFavoriteDrop,
  resolveFolderDrop,
  resolveTagDrop,
} from '../drag/dropResolvers.ts';
import { projectNavigationTreeExpansion } from '../tree/expansionProjection.ts';
import { buildNavigationTree } from './buildNavigationTree.ts';
import { resolveNavigationSelection } from './resolveNavigationSelection.ts';
import type { NavigationTreeNode } from './treeNode.ts';

/**
 * Unread and total differ, so an outline shows which of the two a row counts.
 */
const base = {
  unreadCount: 1,
  totalCount: 3,
  isSystem: false,
  isPopAccount: false,
  isFavorite: false,
  isAlwaysFavorite: false,
};
/**
 * The name defaults to the id, so outlines read as ids; `fields` comes last and overrides any
 * default.
 */
const folder = (id: string, fields?: Partial<IFolderNavItem>): IFolderNavItem => ({
  ...base,
  id,
  name: id,
  parentId: '',
  topParentId: '',
  hasNewMail: false,
  notify: true,
  type: 'folder',
  ...fields,
});
const tag = (id: string, fields?: Partial<ITagNavItem>): ITagNavItem => ({
  ...base,
  id,
  name: id,
  color: '',
  isBeebox: false,
  ai: false,
  type: 'tag',
  ...fields,
});

/**
 * System names are keyed by type and id: `folder:2` reads as Inbox, while other items show their
 * own name.
 */
const labels = {
  sections: { favorite: 'Fav', folder: 'Folders', tag: 'Tags', pop: 'Pop', function: 'Tools' },
  items: { system: new Map([['folder:2', 'Inbox']]), unnamed: '(no name)' },
  functions: {},
};

/**
 * Each call makes new objects with equal fields, so node reuse can't rest on the identity of
 * items. `changedFolder` replaces the folder of the same id in both the list and the map.
 */
function createData(changedFolder?: IFolderNavItem): NavigationValue {
  // Covers the awkward shapes: a11 comes before its ancestors, filed hangs below a system folder,
  // orphan names an unknown parent and has a blank name, and x and y are each other's parent.
  const folders = [
    ...['1', '2', '3', '5', '6'].map((id) => folder(id, { isSystem: true })),
    folder('a11', { parentId: 'a1', hasNewMail: true }),
    ...[folder('a'), folder('a1', { parentId: 'a' }), folder('a2', { parentId: 'a' })],
    folder('b', { hasNewMail: true, notify: false }),
    folder('filed', { parentId: '2' }),
    folder('orphan', { parentId: 'gone', name: ' ' }),
    ...[folder('x', { parentId: 'y' }), folder('y', { parentId: 'x' })],
    folder('p', { isPopAccount: true }),
    folder('p1', { isPopAccount: true, parentId: 'p', hasNewMail: true }),
  ].map((one) => (one.id === changedFolder?.id ? changedFolder : one));
  const tags = [
    tag('t1'),
    tag('t2', { ai: true }),
    tag('t3', { ai: true, aiTagInitialized: true }),
  ];
  // The favorites are separate objects: b has no new mail here although its folder has, hence no
  // dot in that section.
  return {
    isLoading: false,
    favoriteItems: [folder('2'), folder('b'), tag('t1')],
    folders,
    foldersIdMap: Object.fromEntries(folders.map((one) => [one.id, one])),
    tags,
    tagsIdMap: Object.fromEntries(tags.map((one) => [one.id, one])),
    totalUnreadCount: 0,
    enableTagOrder: true,
  };
}

/**
 * Later cases compare against these very objects, so no test may change them.
 */
const model = buildNavigationTree(createData(), labels);

/**
 * Writes label, count, dot and children: `a1=1*(a11=1*)` is a1 with count 1 and new mail, holding
 * a11. A count of zero is omitted.
 */
const outline = ({ label, count, hasNewMail, children }: NavigationTreeNode): string =>
  `${label}${count ? `=${count}` : ''}${hasNewMail ? '*' : ''}${
    children.length > 0 ? `(${children.map(outline).join(' ')})` : ''
  }`;

describe('the tree', () => {
  it('nests, counts and dots each section by its own rules, and leaves out cycles', () => {
    // The dot of a11 climbs to a1, a and the section, but that of p1 stays put. Folder b shows
    // none because `notify` is off. Of the tags, only the initialized smart one has a count. The
    // orphan becomes a root, and x and y are missing.
    expect(model.roots.map(outline)).toEqual([
      'Fav(Inbox=1 b=1 t1)',
      'Folders*(Inbox=1(filed=1) 5=3 1=1 6 3=3 a=1*(a1=1*(a11=1*) a2=1) b=1 (no name)=1)',
      'Tags(t1 t2 t3=1)',
      'Pop(p=1(p1=1*))',
    ]);
    // The limit itself is still written out; one more turns into `9999+`.
    expect([0, 9999, 10_000].map(getTipsNumString)).toEqual(['', '9999', '9999+']);
  });

  it('marks every appearance of the target, and selects the one among the folders', () => {
    expect(resolveNavigationSelection(model, { type: 'folder', id: 'b' })).toEqual({
      currentOccurrenceIds: new Set(['folder:folder:b', 'favorite:folder:b']),
      selectedOccurrenceId: 'folder:folder:b',
    });
    // The id b exists as a folder but not as a tag, so the type has to match too.
    const unknown = resolveNavigationSelection(model, { type: 'tag', id: 'b' });
    expect(unknown.currentOccurrenceIds.size).toBe(0);
  });

  it('replaces only the path to a folder whose count changed', () => {
    const data = createData(folder('a2', { parentId: 'a', unreadCount: 2 }));
    const replaced = [...buildNavigationTree(data, labels, model).nodesByOccurrenceId]
      .filter(([id, node]) => model.nodesByOccurrenceId.get(id) !== node)
      .map(([, node]) => node.label);
    // The index lists children before parents, so the changed leaf comes first and its root last.
    // The sibling a1 and the other sections keep their nodes.
    expect(replaced).toEqual(['a2', 'a', 'Folders']);
  });

  it('shares an unchanged projection, but follows reordered roots', () => {
    const keys = new Set(['folder']);
    const first = projectNavigationTreeExpansion(model.roots, keys);
    // The keys are a new set with equal contents, so reuse depends on what the set holds, not on
    // its identity.
    expect(projectNavigationTreeExpansion(model.roots, new Set(keys), first)).toBe(first);
    const reversed = projectNavigationTreeExpansion(model.roots.toReversed(), keys, first);
    // Each projected row is found again in the first result, merely in reverse order, so
    // reordering reuses the rows.
    expect(reversed.map((one) => first.indexOf(one))).toEqual([3, 2, 1, 0]);
  });
});

describe('drops', () => {
  const f = (id: string) => `folder:folder:${id}`;
  const inbox = { type: 'folder', id: '2' };
  // Dropping after a2, the last child of a, names no next sibling, whereas after a1 names a2.
  // Before the root b the new parent is the empty string. A folder is refused on itself and on its
  // descendant a11.
  it.each([
    [f('b'), 'on', f('a'), { folderId: 'b', newParentFolderId: 'a' }],
    [f('b'), 'after', f('a2'), { folderId: 'b', newParentFolderId: 'a' }],
    [
      f('b'),
      'after',
      f('a1'),
      { folderId: 'b', newParentFolderId: 'a', nextSiblingFolderId: 'a2' },
    ],
    [
      f('a1'),
      'before',
      f('b'),
      { folderId: 'a1', newParentFolderId: '', nextSiblingFolderId: 'b' },
    ],
    [f('a'), 'on', f('a'), undefined],
    [f('a'), 'on', f('a11'), undefined],
    [f('a'), 'after', f('3'), undefined],
    [f('a'), 'on', 'pop:folder:p', undefined],
    ['tag:tag:t2', 'before', 'favorite:folder:2', { type: 'tag', id: 't2', nextFavItem: inbox }],
    ['favorite:folder:2', 'after', 'favorite:tag:t1', inbox],
    ['tag:tag:t2', 'on', 'favorite:folder:2', undefined],
    [f('b'), 'before', 'favorite:folder:b', undefined],
    ['tag:tag:t3', 'before', 'tag:tag:t1', { tagId: 't3', nextTagId: 't1' }],
    ['tag:tag:t1', 'after', 'tag:tag:t3', { tagId: 't1', prevTagId: 't3' }],
  ] as const)('%s %s %s', (dragOccurrenceId, position, targetOccurrenceId, expected) => {
    const intent = { dragOccurrenceId, position, targetOccurrenceId };
    // The first resolver with a result wins, so an expected undefined means that all three refused
    // the drop.
    expect(
      resolveFavoriteDrop(model, intent) ??
        resolveFolderDrop(model, intent) ??
        resolveTagDrop(model, intent),
    ).toEqual(expected);
    // Runs for every row of the table, so tag drops that are valid above must be refused once
    // ordering is off.
    expect(resolveTagDrop({ ...model, enableTagOrder: false }, intent)).toBeUndefined();
  });

  // Mail from folder 2 may go to flag 2 but not to folder 2: equal ids matter only together with
  // the type.
  it.each([
    ['2', 'folder', '1', true],
    ['2', 'flag', '2', true],
    ['2', 'folder', '2', false],
    ['2', 'folder', '5', false],
    ['2', 'sysSearch', '0', false],
    ['5', 'tag', 't1', false],
  ] as const)('of mail from folder %s on %s %s', (folderId, type, id, isValid) => {
    expect(isMailDropValid({ type, id }, { trait: { folderId } })).toBe(isValid);
  });
});

it('finds the neighbour for a step up or down', () => {
  // The indexes stand for an absent item, then a, b and c. Moving b up puts it before a, and
  // moving a down puts it before c. For b down, `{ next: undefined }` means the end of the list,
  // while a plain undefined means that no step is possible.
  const steps = (direction: 'up' | 'down') =>
    [-1, 0, 1, 2].map((index) => findStep(['a', 'b', 'c'], index, direction));
  expect(steps('up')).toEqual([undefined, undefined, { next: 'a' }, { next: 'b' }]);
  expect(steps('down')).toEqual([undefined, { next: 'c' }, { next: undefined }, undefined]);
});
