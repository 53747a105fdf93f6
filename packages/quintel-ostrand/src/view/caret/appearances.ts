import type { CaretPosition } from '../../engine/index.ts';
import type { Selection } from '../../model/index.ts';
import type { PlainRect } from '../dom/geometry.ts';

/** A painted part of a selection: the boxes of a range, or a caret. */
export interface AppearanceRecord {
  appearance: readonly PlainRect[] | CaretPosition;
  isRemote: boolean;
  selection: Selection;
  /** Of the caret. */
  color: string;
  /** The part of the selection that falls into the wrapper. */
  partSelection: Selection;
}

export type Appearances = ReadonlyMap<Element, readonly AppearanceRecord[]>;

export interface SelectionSlice {
  appearances: Appearances;
  updateAppearances(appearances: Appearances): void;
}

export interface StyleSlice {
  cursor?: string | undefined;
  setCursor(cursor: string | undefined): void;
}

declare module '../../engine/StateMachine.ts' {
  interface ControllerState {
    selection?: SelectionSlice;
    style?: StyleSlice;
  }
}
