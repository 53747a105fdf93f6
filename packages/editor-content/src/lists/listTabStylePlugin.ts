/*
 * Gives a list level the marker that fits its depth once Tab or Shift+Tab has moved it. The plugin
 * waits for a key press that the core has already handled, then looks up the cycle that starts at
 * the style of the outermost level and takes the entry for the current depth. The restyling takes
 * no undo snapshot of its own and is joined to the step of the indentation.
 */
import { setModelListStyle } from 'roosterjs-content-model-api';
import {
  BulletListType,
  ChangeSource,
  getAutoListStyleType,
  getFirstSelectedListItem,
  getListMetadata,
  NumberingListType,
} from 'roosterjs-content-model-dom';
import type {
  EditorPlugin,
  IEditor,
  ReadonlyContentModelListLevel,
} from 'roosterjs-content-model-types';
import { joinUndoStep } from '../pipeline/joinUndoStep.ts';

const { Decimal, LowerAlpha, LowerRoman, UpperAlpha, UpperRoman } = NumberingListType;
const { Disc, Circle, Square } = BulletListType;

/** Each style of a cycle with the cycle started at it. */
function rotationsOf(cycle: number[]): ReadonlyMap<number, readonly number[]> {
  // For bullets, the root Circle gives Circle, Square, Disc.
  return new Map(cycle.map((root, at) => [root, [...cycle.slice(at), ...cycle.slice(0, at)]]));
}

/** The styles that deeper levels take. A toolbar style that is missing here does not rotate. */
export const NUMBERING_STYLE_SEQUENCE_BY_ROOT = rotationsOf([
  Decimal,
  LowerAlpha,
  LowerRoman,
  UpperAlpha,
  UpperRoman,
]);
const bulletStyleSequenceByRoot = rotationsOf([Disc, Circle, Square]);

const styleOf = (level: ReadonlyContentModelListLevel, depth: number) =>
  getAutoListStyleType(
    level.listType,
    getListMetadata(level) ?? {},
    depth,
    level.format.listStyleType,
  );

export function applyListStyleForCurrentLevel(editor: IEditor, rawEvent: KeyboardEvent): void {
  let isChanged = false;
  editor.formatContentModel(
    (model, context) => {
      const levels = getFirstSelectedListItem(model)?.levels ?? [];
      const [first] = levels;
      const current = levels.at(-1);
      // A list that mixes numbers and bullets across its levels has no single cycle to follow and
      // is left alone.
      if (!first || !current || levels.some((it) => it.listType !== first.listType)) return false;

      const isOrdered = first.listType === 'OL';
      const sequences = isOrdered ? NUMBERING_STYLE_SEQUENCE_BY_ROOT : bulletStyleSequenceByRoot;
      const rootStyle = styleOf(first, 0);
      const sequence = rootStyle === undefined ? undefined : sequences.get(rootStyle);
      const depth = levels.length - 1;
      // The cycle starts over below its last style: with five numbering styles, depth 5 takes
      // entry 0 again.
      const target = sequence?.[depth % sequence.length];
      // At depth 0 the target is the root style itself, so an outermost item never changes here.
      if (target === undefined || target === styleOf(current, depth)) return false;

      // Set inside the callback because only there is it known whether a style is applied; the
      // undo steps are joined afterwards.
      isChanged = true;
      context.skipUndoSnapshot = 'SkipAll';
      context.newPendingFormat = 'preserve';
      return setModelListStyle(model, {
        [isOrdered ? 'orderedStyleType' : 'unorderedStyleType']: target,
        applyListStyleFromLevel: false,
      });
    },
    { apiName: 'applyListStyleAfterTab', rawEvent, changeSource: ChangeSource.Keyboard },
  );

  // The indentation took its snapshot before.
  if (isChanged) joinUndoStep(editor);
}

/** Restyles a list level after Tab or Shift+Tab. Install it after the core's editing plugin. */
export function createListTabStylePlugin(): EditorPlugin {
  let editor: IEditor | undefined;
  return {
    getName: () => 'CorvaneListTabStyle',
    initialize(instance) {
      editor = instance;
    },
    dispose() {
      editor = undefined;
    },
    onPluginEvent(event) {
      if (!editor || event.eventType !== 'keyDown') return;
      const { key, defaultPrevented, ctrlKey, metaKey } = event.rawEvent;
      // A prevented default is the sign that an earlier plugin handled the key. An unhandled Tab
      // has moved no level, so there is nothing to restyle.
      if (key === 'Tab' && defaultPrevented && !ctrlKey && !metaKey) {
        applyListStyleForCurrentLevel(editor, event.rawEvent);
      }
    },
  };
}
