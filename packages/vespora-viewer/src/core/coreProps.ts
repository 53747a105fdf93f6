import type { TimeGutterProps } from 'pall-calendar';
import { createContext, type ReactNode } from 'react';
import type { CalendarViewMode } from '../model/enums.ts';
import type { EventUpdate } from '../model/types.ts';

/** What the host can give the grid's own parts. */
export interface GridSlots {
  /** A CSS colour for selections; otherwise that of the user's own calendar. */
  defaultSelectingEventBgColor?: string;
  /** Marks the event or series that the host shows elsewhere, as long as no card is open. */
  openEventId?: string;
  /** The URL of a picture for an empty schedule list. */
  scheduleViewerEmptyImg?: string;
  /** Replaces the hour labels: one row of `SLOT_GROUP_HEIGHT` pixels per group of slots. */
  timeGutterRender?(props: TimeGutterProps): ReactNode;
  /** Rendered above the hour labels, as wide as they are. */
  timeGutterHeaderRender?(): ReactNode;
}

export interface GridCallbacks {
  /** The user chose another view. */
  onChangeView?(viewMode: CalendarViewMode): void;
  /** The user moved or resized an event. It stays where it was until the host reloads. */
  onUpdateEventInstance?(update: EventUpdate): void;
  onOverlayChange?(isOpen: boolean): void;
  onViewDidMount?(): void;
  onViewDidUpdate?(): void;
}

/** The grid's components keep their identity, so the host's latest slots reach them by context. */
export const GridSlotsContext = createContext<GridSlots>({});
