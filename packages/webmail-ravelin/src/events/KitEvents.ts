/**
 * The events of the kit's objects, with the data that their handlers get. Each event is added where
 * it comes from:
 *
 *     declare module '../events/KitEvents.ts' {
 *       interface KitEvents {
 *         ClickItem: MenuItem;
 *       }
 *     }
 *
 * An event that is missing here works too, but nobody checks its data.
 */
// biome-ignore lint/suspicious/noEmptyInterface: other files add its members.
export interface KitEvents {}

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
