/*
 * Wraps a command so that its action waits for consent: refusal gives `failed`, and an absent
 * action stays absent.
 */
import { failed, useUserAgent } from '#web/hooks/index.ts';
import type { MenuAction } from '../../commands/menuAction.ts';

/** Returns a function that makes a command ask first. */
export function useWithConfirmation() {
  const { confirm } = useUserAgent();
  return ({ title, action }: MenuAction, question: { title: string; content: string }) => ({
    title,
    action:
      action &&
      (async () => {
        // The command's title doubles as the label of the confirming button.
        const { isConfirmed } = await confirm({
          ...question,
          okText: title,
          isDestructive: true,
        });
        return isConfirmed ? action() : failed;
      }),
  });
}
