import type { Block, NodePath, Selection } from '../model/index.ts';

/** The kinds of batches that are held until the user pauses. */
export const PendingType = {
  input: 'input',
  selection: 'selection',
  setNode: 'setNode',
} as const;

export type PendingType = (typeof PendingType)[keyof typeof PendingType];

/** A block that renders by itself while a batch of changes is held. */
export interface Hot {
  node: Block;
  path: NodePath;
}

export interface HotsState {
  hots: readonly Hot[];
  prevHots: readonly Hot[];
  keys: Readonly<Record<string, true>>;
  pendingType: PendingType | null;
  prevPendingType: PendingType | null;
  /** How many of the controller's records the held batch covers. */
  lengthOfPending: number;
  /** Every hot block builds its view again when it renders. */
  forceRecalculate: boolean;
}

export const noHots: HotsState = {
  hots: [],
  prevHots: [],
  keys: {},
  pendingType: null,
  prevPendingType: null,
  lengthOfPending: 0,
  forceRecalculate: false,
};

/** Where the typing of a held batch began. */
export interface InputData {
  key: string;
  startPath: NodePath;
  startOffset: number;
}

export interface SelectionData {
  range: Selection;
  blocksKeys: ReadonlySet<string>;
  isHideSelection: unknown;
}
