import { succeeded } from '#web/hooks/index.ts';
import type { MenuAction } from './menuAction.ts';

/** A command that hands over to the host, which reports its own failures. */
export function createHostAction(
  title: string,
  handOver: (() => void) | false | undefined,
): MenuAction {
  if (!handOver) return { title };
  return {
    title,
    action: async () => {
      handOver();
      return succeeded;
    },
  };
}
