import type { CommandResult } from '#web/hooks/index.ts';

export type RunAction<Params> = (params: Params) => Promise<CommandResult>;

/** A command. It shows its own failure, and has no `action` where it isn't allowed. */
export interface CalendarAction<Params> {
  title: string;
  action?: RunAction<Params>;
}
