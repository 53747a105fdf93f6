import isDeepEqual from 'fast-deep-equal';
import { type Decoration, Leaf, Mark, type Selection } from '../model/index.ts';

/** Marks the text that an input method has not committed yet. */
export const COMPOSING_MARK = Mark.create('ostrandComposing');

export const isComposingLeaf = ({ marks }: Leaf): boolean =>
  marks.some(({ type }) => type === COMPOSING_MARK.type);

/** Shows the text of a composition at the caret, with the marks that it will get. */
export function insertComposingIntoLeaves(
  leaves: readonly Leaf[],
  offset: number,
  composing: string,
  selection: Pick<Selection, 'marks'>,
  decorations: readonly Decoration[] = [],
): readonly Leaf[] {
  const [before, after] = Leaf.splitLeaves(leaves, offset);
  // An emptied text keeps its marks for what is typed next.
  const previous = before.at(-1) ?? (isBlank(after) ? after[0] : undefined);
  const marks = previous?.marks ?? [];
  const shown = selection.marks
    ? [
        ...marks.filter((mark) => decorations.some((each) => isDeepEqual(each.mark, mark))),
        ...selection.marks,
      ]
    : marks;
  return [
    ...(isBlank(before) ? [] : before),
    Leaf.create({ text: composing, marks: [...shown, COMPOSING_MARK] }),
    ...(isBlank(after) ? [] : after),
  ];
}

const isBlank = (leaves: readonly Leaf[]) =>
  leaves.length === 0 || (leaves.length === 1 && leaves[0]?.text === '');
