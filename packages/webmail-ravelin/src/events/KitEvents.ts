import type { HideArgs, ShowArgs } from '../component/showArgs.ts';
import type { KeyCommand } from '../keys/KeyNav.ts';
import type { BehaviorRecord } from '../log/BehaviorCollector.ts';
import type { LogRecord } from '../log/LogCollector.ts';

/**
 * The events of the kit's objects, with the data that their handlers get. An event that is missing
 * here works too, but nobody checks its data.
 */
export interface KitEvents {
  AfterHide: HideArgs;
  AfterShow: ShowArgs;
  BeforeHide: HideArgs;
  BeforeShow: ShowArgs;
  CreateLog: LogRecord;
  EscKeyHide: undefined;
  KeyCommand: KeyCommand;
  RaiseEvent: BehaviorRecord;
  /** The id of the timer. */
  RunTimer: string;
  /** The key of what is counted. */
  TrackCount: string;
}

type Split<Names extends string> = Names extends `${infer First} ${infer Rest}`
  ? First | Split<Rest>
  : Names;

type DataOf<Name extends string> = Name extends keyof KitEvents
  ? KitEvents[Name]
  : Name extends keyof HTMLElementEventMap
    ? HTMLElementEventMap[Name]
    : unknown;

/** The data of one event, or of several that are separated by spaces. */
export type EventData<Names extends string> = DataOf<Split<Names>>;
