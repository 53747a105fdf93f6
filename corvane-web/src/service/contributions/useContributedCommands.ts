/*
 * Turns the command contributions for one menu into entries that the menu can show and run. The
 * hook keeps those that match the place and that the account's features allow, then binds each to
 * the target and the account's services. A command's code loads only when its entry runs.
 */
import type { ParseKeys } from 'i18next';
import { type ComponentType, use } from 'react';
import {
  type CommandResult,
  failed,
  succeeded,
  useApp,
  useCoreSDK,
  useFeatureSet,
  useShowError,
} from '#web/hooks/index.ts';
import { LogType } from '#web/service/tracking/index.ts';
import { ContributionsContext } from './Contributions.tsx';
import type { CommandContribution, Contribution } from './contribute.ts';
import type { CommandPlaces } from './places.ts';

export interface ContributedCommand {
  titleKey: ParseKeys;
  Icon: ComponentType<{ size?: number }>;
  /** Never rejects: it reports a failure to the user. */
  run: () => Promise<CommandResult>;
}

/** The entries that other features add to a menu. */
export function useContributedCommands<Place extends keyof CommandPlaces>(
  place: Place,
  target: CommandPlaces[Place],
): ContributedCommand[] {
  const features = useFeatureSet();
  const sdk = useCoreSDK();
  const app = useApp();
  const showError = useShowError();
  const isHere = (other: Contribution): other is Contribution & CommandContribution<Place> =>
    other.place === place;

  return use(ContributionsContext)
    .filter(isHere)
    .filter(({ isOffered }) => isOffered?.(features) ?? true)
    .map(({ titleKey, Icon, tracking, load }) => ({
      titleKey,
      Icon,
      async run() {
        // Recorded before loading, so a click counts even if the command then fails.
        if (tracking) sdk.logSDK.record({ logKey: tracking.Click, logType: LogType.Click });
        try {
          const command = await load();
          // Awaited inside the try, so that a rejected command is reported like a failed import.
          // Its return value is dropped: a command signals failure only by throwing or rejecting.
          await command(target, { sdk, app, showError });
          return succeeded;
        } catch (cause) {
          console.error('A contributed command failed.', cause);
          showError({ code: 'COMMAND_FAILED', reason: String(cause) }, 'misctext.loadFailed');
          return failed;
        }
      },
    }));
}
