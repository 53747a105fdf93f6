import { assistantContributions } from '#web/modules/assistant/index.ts';
import { extensionContributions } from '#web/modules/extensions/index.ts';
import { proofreadingContributions } from '#web/modules/proofreading/index.ts';
import { settingsContributions } from '#web/modules/settings/index.ts';
import type { Contribution } from '#web/service/contributions/index.ts';

/** What features contribute to the views of others, in the order in which a place shows it. */
export const contributions: readonly Contribution[] = [
  ...extensionContributions,
  ...settingsContributions,
  ...proofreadingContributions,
  ...assistantContributions,
];
