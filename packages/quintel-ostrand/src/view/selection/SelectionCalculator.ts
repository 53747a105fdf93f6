import type { KeyboardEvent, MouseEvent } from 'react';
import { type EngineController, hotkeys } from '../../engine/index.ts';
import { pointAtDistance, Selection, SelectionTrigger } from '../../model/index.ts';
import { OstrandSelectEvent } from '../core/OstrandSelectEvent.ts';
import { findRectsInEdgePoint } from '../dom/caretGeometry.ts';
import { caretRangeFromTargetAndCoord } from '../dom/hitTest.ts';

/** Works out which selection a gesture means. */
export class SelectionCalculator {
  readonly #controller: EngineController;

  constructor(controller: EngineController) {
    this.#controller = controller;
  }

  onSelectStart({ button, target, clientX, clientY }: MouseEvent): void {
    const controller = this.#controller;
    if (button !== 0) return;
    const selection = caretRangeFromTargetAndCoord(target, clientX, clientY, controller);
    if (!selection) return;
    // Where the line wraps, the same place is also at the start of the next line.
    const [, lower] = findRectsInEdgePoint(selection.focus);
    const isHanging = lower !== undefined && clientY >= lower.top;
    this.#select(selection.setHanging(isHanging), SelectionTrigger.SelectStart);
  }

  onMultipleClick(_event: MouseEvent): void {
    // Words and paragraphs aren't selected yet.
  }

  onKeyDown(event: KeyboardEvent): void {
    const controller = this.#controller;
    const distance = hotkeys.isMoveBackward(event) ? -1 : hotkeys.isMoveForward(event) ? 1 : 0;
    if (distance === 0) return;
    event.preventDefault();
    const { document, selection } = controller.value;
    const collapsed =
      distance < 0 ? selection.moveToStart(document) : selection.moveToEnd(document);
    const moved = selection.isExpanded
      ? collapsed
      : Selection.at(controller.query(pointAtDistance, selection.focus, distance));
    this.#select(moved, distance < 0 ? 'moveBackward' : 'moveForward');
  }

  onKeyUp(_event: KeyboardEvent): void {
    // Nothing is held back while a key repeats.
  }

  #select(selection: Selection, trigger: SelectionTrigger): void {
    const controller = this.#controller;
    if (!controller.value.isFocused) controller.run('onOstrandFocus');
    controller.run('onOstrandSelect', new OstrandSelectEvent({ selection, trigger }));
  }
}
