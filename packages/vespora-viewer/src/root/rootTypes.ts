import type { SafeTimeZoneInfo } from 'corvane-utils';
import type { DateRange } from 'pall-calendar';
import type { CSSProperties, ReactNode, Ref } from 'react';
import type { CalendarViewMode } from '../model/enums.ts';
import type { EventInstance, InjectApi } from '../model/types.ts';
import type { EventEmitter } from './EventEmitter.ts';

export interface ViewState {
  selectedDate: Date;
  viewMode: CalendarViewMode;
}

export interface CalendarViewerHandle {
  /** Fetches the shown range again. Of overlapping calls, the latest counts. */
  reload(): Promise<void>;
  /** Fetches the calendars again. */
  reloadNav(): Promise<void>;
  /** The range that the view shows. */
  getRange(): DateRange;
  getViewState(): ViewState;
  /** Moves to an event's day, and scrolls to the event once it is loaded. */
  showEvent(event: Pick<EventInstance, 'id' | 'start'>): void;
  /** Replaces the prop `language` until the host changes that. */
  setLocale(languageCode: string): void;
  /** Replaces the prop `timeZone` until the host changes that. */
  setTimezone(timeZone: SafeTimeZoneInfo | undefined): void;
}

export interface CalendarViewerRootProps {
  ref?: Ref<CalendarViewerHandle>;
  injectApi: InjectApi;
  /** A code such as "en_US" or "pt-BR"; the page's language unless given. */
  language?: string;
  /** The zone that all days and times follow; the device's unless given. */
  timeZone?: SafeTimeZoneInfo;
  /** The view to show at first and whenever this value changes. The user can choose another. */
  viewMode?: CalendarViewMode;
  /** From 0 for Sunday to 6 for Saturday; the language's own unless given. */
  weekStart?: number;
  /** False hides the lunar dates that Chinese shows. */
  showLunar?: boolean;
  defaultDate?: Date;
  className?: string;
  style?: CSSProperties;
  children?: ReactNode;
}

export type ViewerEvent =
  | { type: 'viewStateChange'; state: ViewState }
  | { type: 'viewModeChosen'; viewMode: CalendarViewMode }
  | { type: 'createEvent' }
  | { type: 'showEvent'; id: string };

export interface SharedModelInputs {
  props: CalendarViewerRootProps;
  event$: EventEmitter<ViewerEvent>;
}

/** A view model: called on each render, it returns what to show and what can be done. */
export type ViewModelHooks<Inputs, Data, Methods> = (inputs: Inputs) => {
  viewData: Data;
  viewMethod: Methods;
};
