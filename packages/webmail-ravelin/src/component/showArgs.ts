import type { EventHandler } from '../events/eventTarget.ts';
import type { KitEvents } from '../events/KitEvents.ts';

export type Direction = 'SOUTH' | 'NORTH' | 'EAST';

/** Where to place a layer. */
export interface PlacementArgs {
  /** The element to place it at; `trigger` otherwise. */
  alignTarget?: HTMLElement | null;
  /** The element that opened the layer. */
  trigger?: HTMLElement | null;
  /** Places the layer at the pointer when there is no element. */
  evt?: MouseEvent | null;
  top?: number;
  left?: number;
  width?: number;
  height?: number;
  right?: number;
  bottom?: number;
  /** Below by default. */
  direction?: Direction;
  /** Which edges are in line. */
  align?: 'LEFT' | 'RIGHT';
  /** Pixels between the element and the layer. */
  verticalSpacing?: number;
  /** Returns the layer's left. */
  customLeftFunc?: (target: { targetLeft: number; targetWidth: number }) => number;
}

/** Handlers for one showing. Each event has to be in `KitEvents`. */
export type ShowHandlers = {
  [Name in keyof KitEvents]?: EventHandler<Name> | EventHandler<Name>[];
};

/** Callers, steps and event handlers of one showing share this record. */
export interface ShowArgs extends PlacementArgs {
  onForShow?: ShowHandlers;
  /** The values of a form in a layer. */
  formValues?: Record<string, unknown>;
  renderArgs?: Record<string, unknown>;
}

export interface HideArgs {
  /** A press outside the component hides it. */
  fromOutside?: 0 | 1;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    BeforeShow: ShowArgs;
    AfterShow: ShowArgs;
    BeforeHide: HideArgs;
    AfterHide: HideArgs;
  }
}
