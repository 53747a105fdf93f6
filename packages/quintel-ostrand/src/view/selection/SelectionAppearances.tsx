/*
 * Paints the selections by sending React portals into wrapper elements that lie outside this
 * component. The appearances come as a map from wrapper to records; a record becomes a caret or a
 * group of boxes, followed by whatever plug-ins add for it through a hook. Colours are settled per
 * range, from a plug-in's answer or from the two defaults. After a new selection has reached the
 * page, a layout effect closes the time measurement named 'selection'.
 */
import { type CSSProperties, Fragment, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { EngineController } from '../../engine/index.ts';
import type { Selection } from '../../model/index.ts';
import type { AppearanceRecord, Appearances } from '../caret/appearances.ts';
import { Caret } from '../caret/Caret.tsx';
import type { PlainRect } from '../dom/geometry.ts';
import { Selector } from '../dom/Selector.ts';

// Above the text, which has to stay legible by day and by night.
const OSTRAND_SELECTION_COLOR = 'rgb(0 110 255 / 26%)';
export const OSTRAND_SELECTION_INACTIVE_COLOR = 'rgb(128 128 128 / 30%)';

const rangeStyle: CSSProperties = {
  position: 'absolute',
  top: 0,
  left: 0,
  pointerEvents: 'none',
};

export interface RangeProps {
  rects: readonly PlainRect[];
  controller: EngineController;
  isFocused: boolean;
  isRemote: boolean;
  selection: Selection;
}

/** The boxes of one selected range. */
export function Range({ rects, controller, isFocused, isRemote, selection }: RangeProps) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: plug-ins read the focus themselves.
  const color = useMemo(
    () => controller.query('selectionColor', selection, !isRemote),
    [controller, selection, isRemote, isFocused],
  );
  const isActive = isFocused && !isRemote;
  // A plug-in's non-empty string wins in any state, focused or not. Without one, blue is left to
  // the user's own range while the editor has focus; a remote range stays grey even then.
  const background =
    typeof color === 'string' && color !== ''
      ? color
      : isActive
        ? OSTRAND_SELECTION_COLOR
        : OSTRAND_SELECTION_INACTIVE_COLOR;
  return (
    <div
      {...{ [Selector.selection]: selection.viewKey }}
      data-testid="ostrand-range"
      className="ostrand-range"
      style={rangeStyle}
    >
      {rects.map(({ left, top, width, height }) => (
        <div
          key={[left, top, width, height].join('-')}
          style={{ position: 'absolute', left, top, width, height, background }}
        />
      ))}
    </div>
  );
}

interface AppearancesProps {
  appearances: Appearances;
  isFocused: boolean;
  controller: EngineController;
}

/** Shows all selections, each in the element that it belongs to. */
export function SelectionAppearances({ appearances, isFocused, controller }: AppearancesProps) {
  // The initializer of useState runs at mounting, so a plug-in that answers differently later
  // isn't heard until the component mounts again.
  const [globalStyle] = useState(() => controller.query('selectionGlobalStyle'));
  const painted = useRef<Selection>(undefined);
  const { selection } = controller.value;
  useLayoutEffect(() => {
    // A rendering for another reason, such as a change of focus, keeps the same selection object
    // and must not end a measurement that it didn't begin.
    if (painted.current !== selection) controller.perfEnd('selection');
    painted.current = selection;
  }, [controller, selection]);
  const showRecord = (record: AppearanceRecord) => {
    const { appearance, isRemote, partSelection, color } = record;
    const props = { controller, isFocused, isRemote, selection: partSelection };
    // A caret's appearance is one object with a height, a range's is an array of rectangles, which
    // has no such property.
    return 'height' in appearance ? (
      <Caret {...props} color={color} position={appearance} />
    ) : (
      <Range {...props} rects={appearance} />
    );
  };
  return Array.from(appearances, ([wrapper, records], index) =>
    createPortal(
      <>
        {records.map((record, place) => (
          <Fragment key={`${'height' in record.appearance ? 'caret' : 'range'}-${String(place)}`}>
            {showRecord(record)}
            {controller.run('renderSelectionWidgets', { appearance: record })}
          </Fragment>
        ))}
        {typeof globalStyle === 'string' && records.some(({ isRemote }) => isRemote) && (
          <style>{globalStyle}</style>
        )}
      </>,
      wrapper,
      String(index),
    ),
  );
}
