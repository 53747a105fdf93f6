import { type CommandResult, failed } from '#web/hooks/index.ts';

/** The hooks report their own failures; a caller only stops unless `isSuccess` is true. */
export type Finishes = { onFinish: (result: CommandResult) => void };

/** The result of a verification that the user stops. */
export const getCancelled = () => failed;
