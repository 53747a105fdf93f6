/*
 * Derives one rounded caret position from the selection's appearances in the controller's store,
 * with deep equality to tell whether the result has changed.
 */
import isDeepEqual from 'fast-deep-equal';
import type { CaretPosition } from '../../engine/index.ts';
import { useStore } from '../../engine/useStore.ts';
import type { AppearanceRecord } from '../caret/appearances.ts';
import { useControllerStatic } from '../controllerContext.ts';

const isCaret = (
  record: AppearanceRecord,
): record is AppearanceRecord & { appearance: CaretPosition } => 'height' in record.appearance;

/** Where the user's caret stands in its wrapper, in whole pixels; null if a range is selected. */
export function useCaretPosition(): { left: number; top: number } | null {
  const controller = useControllerStatic();
  return useStore(
    controller.store,
    ({ selection }) => {
      if (controller.value.selection.isExpanded) return null;
      const carets = [...(selection?.appearances.values() ?? [])]
        .map((records) => records.filter(isCaret))
        .filter((records) => records.length > 0);
      const [records] = carets;
      // Entries without a caret are gone by now; if carets remain under two or more keys, no
      // single position stands for them.
      if (!records || carets.length !== 1) return null;
      // The user's own caret goes before remote ones, which count only when it is missing.
      const caret = records.find(({ isRemote }) => !isRemote) ?? records[0];
      if (!caret) return null;
      const { left, top } = caret.appearance;
      // Moving from 10.2 to 10.4 gives 10 both times, so the new object still equals the last.
      return { left: Math.round(left), top: Math.round(top) };
    },
    isDeepEqual,
  );
}
