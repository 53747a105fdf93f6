/*
 * Turns presses, drags, taps and keys into selections. Nearly all of them end in #select, which
 * hands the result to the onOstrandSelect hook; select all goes out as a command instead. A press
 * leaves its unit and origin in #pressed, from which a drag extends, while #lastMove carries the
 * column and the side of a line wrap from one key to the next. The hook at the end keeps one
 * calculator per mounted editor and has listen() clean up after it.
 */
import { type KeyboardEvent, type MouseEvent, type TouchEvent, useEffect, useState } from 'react';
import { type EngineController, hotkeys, type KeyPress } from '../../engine/index.ts';
import { IS_IOS, IS_MOBILE } from '../../engine/platform.ts';
import {
  adjustSelectionWithContainer,
  isSamePoint,
  pointAtDistance,
  Selection,
  SelectionTrigger,
} from '../../model/index.ts';
import { OstrandSelectEvent } from '../core/OstrandSelectEvent.ts';
import { findRectsInEdgePoint, getAroundRects, isPointAtEdge } from '../dom/caretGeometry.ts';
import { caretRangeFromTargetAndCoord } from '../dom/hitTest.ts';
import { toElement } from '../dom/lookups.ts';
import { Selector } from '../dom/Selector.ts';
import type { ScrollTarget } from '../dom/scrolling.ts';
import { CHARACTERS_LENGTH_AFTER_USER_INPUT } from '../input/textAreaValue.ts';
import { DragScroller } from './DragScroller.ts';
import { createKeyMoves, hangAtWrap } from './keyMoves.ts';
import { getWordAtPoint, isRightToLeftAt, shouldSelectOnRightClick } from './lineEdges.ts';
import { getCaretColumn, getDownsideRange, getUpsideRange } from './verticalMoves.ts';

/** A held key moves the caret no more often, in milliseconds. */
export const CARET_MOVE_GAP_TIME = 15;
/** In milliseconds. */
export const MULTIPLE_CLICK_DELAY = 500;
/** In pixels. */
export const MULTIPLE_CLICK_RANGE = 5;
/** In milliseconds. */
export const TAP_HOLD_DELAY = 500;

/** These triggers have their time measured until the page shows the selection. */
const measuredTriggers: readonly (string | undefined)[] = [
  SelectionTrigger.SelectStart,
  SelectionTrigger.Selecting,
  SelectionTrigger.SelectAll,
];

interface Click {
  time: number;
  x: number;
  y: number;
}

/**
 * Click times count from 1970, so a time of 0 lies far outside the delay and the next press counts
 * as a first one.
 */
const noClick: Click = { time: 0, x: 0, y: 0 };

interface Parts {
  textarea: { readonly current: HTMLTextAreaElement | null };
  getScrollContainer: () => ScrollTarget;
}

/** Where a gesture is, as mouse events and touches tell it. */
type Place = Pick<MouseEvent, 'target' | 'clientX' | 'clientY'>;

/** Works out which selection a gesture or a key means. */
export class SelectionCalculator {
  readonly #controller: EngineController;
  readonly #parts: Parts;
  readonly #keyMoves: ReturnType<typeof createKeyMoves>;
  #lastClick = noClick;
  #lastDoubleClick = noClick;
  #lastCaretMoveTime = 0;
  /** What the selection doesn't tell about the place to which the last key has led. */
  #lastMove:
    | {
        /**
         * The viewKey of the selection that the move led to. If the current selection has another,
         * something else has moved it and the record no longer holds.
         */
        place: string;
        /** Where the caret was before it went up or down, in pixels. */
        x?: number | undefined;
        /** Whether the end of a selected text is at the start of a line, not at the end of another. */
        isHanging: boolean;
      }
    | undefined;
  /**
   * The last selection handed on, kept to notice when a gesture yields an equal one.
   */
  #previous: Selection | null = null;
  #isJustTapHold = false;
  #tapHoldTimer: ReturnType<typeof setTimeout> | undefined;
  /** What the press has selected: a place, a word or a paragraph. A drag goes on by as much. */
  #pressed: { unit: 'place' | 'word' | 'block'; selection: Selection } | null = null;
  #drag: AbortController | null = null;

  constructor(controller: EngineController, parts: Parts) {
    this.#controller = controller;
    this.#parts = parts;
    this.#keyMoves = createKeyMoves(parts.getScrollContainer);
  }

  /** Returns a function that stops everything that is under way. */
  listen(): () => void {
    if (IS_MOBILE) document.addEventListener('selectionchange', this.handleNativeSelectionChange);
    return () => {
      // Removing a listener that was never added does nothing, so this needs no check for mobile.
      document.removeEventListener('selectionchange', this.handleNativeSelectionChange);
      clearTimeout(this.#tapHoldTimer);
      this.#drag?.abort();
    };
  }

  readonly onSelectStart = (event: MouseEvent): void => {
    const { button, shiftKey, target } = event;
    // A drag whose mouseup never arrived would otherwise go on selecting beside the new one.
    this.#drag?.abort();
    const caret = this.#findCaret(event);
    if (!caret || (button !== 0 && button !== 2)) return;
    if (button === 2) {
      // The right button returns before #pressed is set, so it starts no drag.
      if (shouldSelectOnRightClick(caret.focus, this.#controller)) {
        this.#select(caret, SelectionTrigger.SelectStart);
      }
      return;
    }
    // With Shift the old anchor stays and the focus goes to the pointer. The origin kept for the
    // drag is that anchor, not the pressed place, so dragging on changes the same range.
    const { anchor } = this.#controller.value.selection;
    const origin = shiftKey ? Selection.at(anchor) : caret;
    this.#pressed = { unit: 'place', selection: origin };
    if (shiftKey) this.#select(origin.set('focus', caret.focus), SelectionTrigger.ShiftSelect);
    else this.#select(caret, SelectionTrigger.SelectStart);
    const root = toElement(target)?.closest(`[${Selector.content}]`);
    if (root) this.#followDrag(root, caret);
  };

  /**
   * Three presses on one spot at 0, 200 and 400 ms give a first click, a word and a block. The
   * third clears both records, so a fourth starts again from the beginning.
   */
  readonly onMultipleClick = (event: MouseEvent): void => {
    if (event.button === 2) return;
    const { clientX: x, clientY: y, timeStamp } = event;
    // An event's timeStamp counts from the page's time origin; the sum is comparable with the 0 of
    // noClick.
    const time = performance.timeOrigin + timeStamp;
    const controller = this.#controller;
    // The larger of the two offsets: 3 pixels across and 4 down make 4, not 5.
    const getDistance = (click: Click) => Math.max(Math.abs(x - click.x), Math.abs(y - click.y));
    const isTriple =
      time - this.#lastDoubleClick.time < MULTIPLE_CLICK_DELAY &&
      getDistance(this.#lastDoubleClick) < MULTIPLE_CLICK_RANGE;
    if (isTriple) {
      this.#lastClick = noClick;
      this.#lastDoubleClick = noClick;
      this.#press('block', this.#findBlock(this.#findCaret(event)));
      return;
    }
    // Returns before the press is recorded, so presses in a quick preview don't add up to a double
    // click.
    if (controller.query('isQuickPreview')) return;
    const isFirst =
      time - this.#lastClick.time > MULTIPLE_CLICK_DELAY ||
      getDistance(this.#lastClick) > MULTIPLE_CLICK_RANGE;
    if (isFirst) {
      this.#lastClick = { time, x, y };
      // The time of 0 keeps the next press from passing for a third one.
      this.#lastDoubleClick = { time: 0, x, y };
      return;
    }
    this.#lastClick = noClick;
    this.#lastDoubleClick = { time, x, y };
    this.#press('word', this.#findWord(event));
  };

  readonly onTapHoldStart = ({ touches }: TouchEvent): void => {
    // Another finger starts the wait anew, and the hold then counts for the first touch in the
    // list.
    clearTimeout(this.#tapHoldTimer);
    this.#isJustTapHold = false;
    const touch = touches[0];
    if (!touch) return;
    const { target, clientX, clientY } = touch;
    this.#tapHoldTimer = setTimeout(() => {
      // Set even when no word is found: the finger was held long enough, and its release still
      // must not act as a click.
      this.#isJustTapHold = true;
      const word = this.#findWord({ target, clientX, clientY });
      if (word) this.#select(word);
    }, TAP_HOLD_DELAY);
  };

  readonly onTapHoldEnd = (event: TouchEvent): void => {
    // A finger lifted before the delay is over selects nothing here.
    clearTimeout(this.#tapHoldTimer);
    // The page would take it for a click, which would move the caret.
    if (this.#isJustTapHold && event.type === 'touchend') event.preventDefault();
    this.#isJustTapHold = false;
  };

  readonly onKeyDown = (event: KeyboardEvent): void => {
    const controller = this.#controller;
    const { selection } = controller.value;
    // Swapping the arrows up front lets all the tests below read left as backward and right as
    // forward.
    const press = this.#mirror(event);
    if (hotkeys.isMoveBackward(press)) this.#moveBackward();
    else if (hotkeys.isMoveForward(press)) this.#moveForward();
    else if (hotkeys.isMoveUpward(press)) this.#moveVertically('up');
    else if (hotkeys.isMoveDownward(press)) this.#moveVertically('down');
    // While the text can be changed, the core has taken this key.
    else if (hotkeys.isSelectAll(press)) controller.dispatch('core:selectAll');
    else {
      const keyMove = this.#keyMoves.find(({ test }) => test(press));
      if (!keyMove) return;
      // A stale record is ignored, and the selection's own hanging flag and a freshly measured
      // column take its place.
      const last = this.#lastMove?.place === selection.viewKey ? this.#lastMove : undefined;
      const isHanging = last?.isHanging ?? selection.isHanging;
      // The move starts from the focus even if text is selected; the anchor comes back below for
      // keys that extend.
      const caret = Selection.at(selection.focus).setHanging(isHanging);
      const x = keyMove.keepsColumn ? (last?.x ?? getCaretColumn(controller, caret)) : undefined;
      const moved = keyMove.move(caret, controller, x ?? 0);
      if (moved && keyMove.extends) {
        const extended = Selection.at(selection.anchor).set('focus', moved.focus);
        this.#select(extended, SelectionTrigger.ShiftSelect);
      } else if (moved) {
        const { MoveBackward, MoveForward } = SelectionTrigger;
        this.#select(moved, keyMove.side === 'forward' ? MoveForward : MoveBackward);
      }
      // Read after #select, because the record has to carry the key of the selection that the move
      // produced. If nothing moved, it is the key of the old one.
      const place = controller.value.selection.viewKey;
      this.#lastMove = { place, x, isHanging: moved?.isHanging ?? isHanging };
    }
    // Reached by handled keys alone. For others the return above leaves the browser's own action
    // in place.
    event.preventDefault();
  };

  /** The arrow keys mean left and right, also where the text runs to the left. */
  #mirror(event: KeyPress): KeyPress {
    // Undefined for other keys, which pass through unchanged.
    const mirrored = { ArrowLeft: 'ArrowRight', ArrowRight: 'ArrowLeft' }[event.key];
    const controller = this.#controller;
    if (!mirrored || !isRightToLeftAt(controller.value.selection.focus, controller)) return event;
    const { altKey, ctrlKey, metaKey, shiftKey } = event;
    return { key: mirrored, altKey, ctrlKey, metaKey, shiftKey };
  }

  readonly onKeyUp = (): void => {
    // Separate quick taps thus all move the caret; the gap limits a key that is held.
    this.#lastCaretMoveTime = 0;
  };

  /** The arrow keys of a phone's external keyboard only show as moves in the text area. */
  readonly handleNativeSelectionChange = (): void => {
    const { current: area } = this.#parts.textarea;
    if (!area || document.activeElement !== area) return;
    const { selectionStart: caret, selectionEnd, value } = area;
    // The caret's resting place in the text area, ahead of the characters kept behind it. A caret
    // found elsewhere shows which way a key has pushed it.
    const rest = Math.max(value.length - CHARACTERS_LENGTH_AFTER_USER_INPUT, 0);
    // Dictation selects what it has written.
    if (caret !== selectionEnd || caret === rest) return;
    if (IS_IOS) {
      // The two ends are tested first, since 0 also lies before the resting place and the full
      // length behind it.
      if (caret === 0) this.#moveVertically('up');
      else if (caret === value.length) this.#moveVertically('down');
      else if (caret < rest) this.#moveBackward();
      else this.#moveForward();
    }
    // Makes room for the next key in both directions. The selectionchange that this causes finds
    // the caret at rest and returns early.
    area.setSelectionRange(rest, rest);
  };

  #moveBackward(): void {
    const controller = this.#controller;
    const { document, selection } = controller.value;
    // Selected text collapses to its start without a step further, and without asking #mayMove,
    // which would use up the time gap.
    if (selection.isExpanded) {
      this.#select(hangAtWrap(selection.getStart(document)));
    } else if (selection.isHanging && isPointAtEdge(selection.focus)) {
      // Where a line wraps, one point has two places. The caret goes from the start of the lower
      // line to the end of the upper one, and the point stays the same.
      this.#select(selection.setHanging(false));
    } else if (this.#mayMove()) {
      const point = controller.query(pointAtDistance, selection.anchor, -1);
      this.#select(hangAtWrap(point), SelectionTrigger.MoveBackward);
    }
  }

  #moveForward(): void {
    const controller = this.#controller;
    const { document, selection } = controller.value;
    if (selection.isExpanded) {
      this.#select(Selection.at(selection.getEnd(document)));
    } else if (!selection.isHanging && isPointAtEdge(selection.focus)) {
      // The reverse of moving backward: at the end of a wrapped line the caret first shows at the
      // start of the next, before it passes a letter.
      this.#select(selection.setHanging(true));
    } else if (this.#mayMove()) {
      const point = controller.query(pointAtDistance, selection.anchor, 1);
      this.#select(Selection.at(point), SelectionTrigger.MoveForward);
    }
  }

  #moveVertically(direction: 'up' | 'down'): void {
    if (!this.#mayMove()) return;
    const controller = this.#controller;
    const { selection } = controller.value;
    // Short lines on the way don't change the column.
    const isGoingOn = selection.isCollapsed && this.#lastMove?.place === selection.viewKey;
    // A caret that starts at 300 pixels and passes a line ending at 120 still aims for 300 on the
    // line after. Selected text, or a move by other means, has the column measured anew.
    const x = (isGoingOn ? this.#lastMove?.x : undefined) ?? getCaretColumn(controller);
    if (direction === 'up') {
      this.#select(getUpsideRange(controller, x), SelectionTrigger.MoveUpward);
    } else {
      this.#select(getDownsideRange(controller, x), SelectionTrigger.MoveDownward);
    }
    const { viewKey: place, isHanging } = controller.value.selection;
    this.#lastMove = { place, x, isHanging };
  }

  /**
   * Asking also records the time, so ask once per move and last. Refusals don't extend the gap: of
   * calls at 0, 10 and 16 ms, the first and the third pass.
   */
  #mayMove(): boolean {
    const now = Date.now();
    if (now - this.#lastCaretMoveTime < CARET_MOVE_GAP_TIME) return false;
    this.#lastCaretMoveTime = now;
    return true;
  }

  #press(unit: 'word' | 'block', selection: Selection | null): void {
    // Where no word or block was found, the earlier #pressed and the selection stay as they are.
    if (!selection) return;
    this.#pressed = { unit, selection };
    this.#select(selection, SelectionTrigger.MultipleClick);
  }

  #findCaret({ target, clientX, clientY }: Place): Selection | null {
    const caret = caretRangeFromTargetAndCoord(target, clientX, clientY, this.#controller);
    if (!caret) return null;
    // Where the line wraps, the same place is also at the start of the next line.
    const [, lower] = findRectsInEdgePoint(caret.focus);
    // With the lower line's top at 40, a press at 42 hangs at its start and one at 35 stays at the
    // end of the upper line.
    return caret.setHanging(lower !== undefined && clientY >= lower.top);
  }

  /** The word of the letter under the pointer, not of the one behind the closest caret place. */
  #findWord(place: Place): Selection | null {
    const controller = this.#controller;
    const caret = this.#findCaret(place);
    if (!caret) return null;
    const { clientX: x, clientY: y } = place;
    const { focus } = caret;
    const [before] = getAroundRects(focus);
    const isOnBefore =
      before && x >= before.left && x <= before.right && y >= before.top && y <= before.bottom;
    // On the right half of a word's last letter the closest caret place is behind that letter,
    // possibly next to a space. One step back returns to the letter that was pressed.
    const isAtEnd = focus.isTextPoint && isOnBefore;
    return getWordAtPoint(
      isAtEnd ? controller.query(pointAtDistance, focus, -1) : focus,
      controller,
    );
  }

  #findBlock(caret: Selection | null): Selection | null {
    const controller = this.#controller;
    const block = caret && controller.value.document.getClosestBlockFromPoint(caret.focus.key);
    return block ? caret.setHanging(false).moveToRangeOfNode(block, controller) : null;
  }

  /** Selects up to the pointer until the button is released. */
  #followDrag(root: Element, start: Selection): void {
    // One signal removes both listeners and stops the scroller, whether the button is released, a
    // new press begins or the editor unmounts.
    const drag = new AbortController();
    const { signal } = drag;
    this.#drag = drag;
    // Starting from the pressed place, a slight tremble of the pointer leaves a selected word or
    // block as it is.
    let last = start.focus;
    let place: Place | undefined;
    // Also called by the scroller in each frame: the pointer may rest while the text moves beneath
    // it, so the last place is looked up again.
    const select = () => {
      const caret = place && this.#findCaret(place);
      if (!place || !caret || isSamePoint(caret.focus, last)) return;
      last = caret.focus;
      this.#selectUpTo(place, caret);
    };
    const scroller = new DragScroller(this.#parts.getScrollContainer(), select);
    const follow = ({ target, clientX, clientY }: globalThis.MouseEvent) => {
      // Outside the content the root stands in as the target, so that the search for a caret still
      // begins in the editor.
      const isInside = target instanceof Node && root.contains(target);
      place = { target: isInside ? target : root, clientX, clientY };
      select();
      scroller.follow(clientY);
    };
    window.addEventListener('mousemove', follow, { signal });
    window.addEventListener('mouseup', () => drag.abort(), { signal });
    signal.addEventListener('abort', () => scroller.stop());
  }

  #selectUpTo(place: Place, caret: Selection): void {
    if (!this.#pressed) return;
    const { document } = this.#controller.value;
    const { unit, selection: origin } = this.#pressed;
    // A place without a word or block falls back to the bare caret.
    const reached =
      (unit === 'word' && this.#findWord(place)) ||
      (unit === 'block' && this.#findBlock(caret)) ||
      caret;
    const [from, to] = [origin.sort(document), reached.sort(document)];
    // The pressed unit stays selected whichever way the drag goes. With a word at 6 to 11 pressed,
    // dragging onto one at 12 to 15 selects from 6 to 15; dragging back onto one at 0 to 5 runs
    // from 11 to 0.
    const isForward = Selection.at(from.start).set('focus', caret.focus).isForward(document);
    const selection = isForward
      ? Selection.at(from.start).set('focus', to.end)
      : Selection.at(from.end).set('focus', to.start);
    this.#select(selection, SelectionTrigger.Selecting);
  }

  #select(given: Selection, trigger?: SelectionTrigger): void {
    const controller = this.#controller;
    const { composing, isFocused } = controller.value;
    // During composition a caret may still be set, but no text selected.
    if (composing !== '' && given.isExpanded) return;
    if (!isFocused) controller.run('onOstrandFocus');
    const isRange =
      trigger === SelectionTrigger.Selecting || trigger === SelectionTrigger.ShiftSelect;
    const plain = given.set('marks', null);
    const selection =
      isRange && plain.isExpanded ? adjustSelectionWithContainer(plain, controller) : plain;
    // The measurement ends when a changed selection is painted. For an equal one that may not
    // happen, so it is dropped here, as it is for triggers that aren't measured.
    if (!measuredTriggers.includes(trigger) || this.#previous?.isEqual(selection)) {
      controller.perfDrop('selection');
    }
    this.#previous = selection;
    const event = new OstrandSelectEvent({
      selection,
      trigger: trigger ?? SelectionTrigger.UserSelect,
    });
    controller.run('onOstrandSelect', event);
  }
}

/** The selection calculator of an editor, for as long as the editor is mounted. */
export function useSelectionCalculator(
  controller: EngineController,
  textarea: Parts['textarea'],
  container: { readonly current: () => ScrollTarget },
): SelectionCalculator {
  const [calculator] = useState(
    () =>
      new SelectionCalculator(controller, {
        textarea,
        // Looks up the current function at each call, so the calculator, made once, follows a
        // change of container.
        getScrollContainer: () => container.current(),
      }),
  );
  useEffect(() => calculator.listen(), [calculator]);
  return calculator;
}
