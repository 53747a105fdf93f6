/*
 * Decides whether the content of an attachment or inline resource may be kept offline. A policy
 * judges the mail's folder, its date and the kind of resource, and evaluatePolicy then applies the
 * size limit to the sizes its caller knows. An error from the settings passes through both as an
 * error, not as a refusal.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import type { AttachmentPolicy } from '#common/bridge/offlineCacheSettings.ts';
import type { AttachmentMetadata } from './attachmentVersion.ts';
import { isWithinOfflineCacheRange } from './cacheRange.ts';
import type { OfflineCachePolicySource } from './createOfflineCacheSettingsService.ts';

export type PolicyDecision =
  { status: 'excluded' } | { status: 'eligible'; attachmentPolicy: AttachmentPolicy };

export interface OfflineAttachmentCachePolicy {
  evaluate(metadata: AttachmentMetadata): EitherResult<PolicyDecision>;
}

export function createOfflineAttachmentCachePolicy(
  source: Pick<OfflineCachePolicySource, 'getCurrent'>,
): OfflineAttachmentCachePolicy {
  return {
    evaluate: ({ mail, resourceKind }) =>
      source.getCurrent().applyOnOk((settings): PolicyDecision => {
        // Inline resources bypass the configured mode and size limit, so they stay eligible under
        // mode 'none' as long as their mail is in range.
        const attachmentPolicy: AttachmentPolicy =
          resourceKind === 'inline-resource'
            ? { mode: 'unlimited' }
            : { ...settings.attachmentPolicy };
        const isWanted =
          attachmentPolicy.mode !== 'none' && isWithinOfflineCacheRange(settings, mail, Date.now());
        return isWanted ? { status: 'eligible', attachmentPolicy } : { status: 'excluded' };
      }),
  };
}

/** Keeps every attachment, whatever the settings say. */
export const developmentAttachmentCachePolicy: OfflineAttachmentCachePolicy = {
  evaluate: () => ok({ status: 'eligible', attachmentPolicy: { mode: 'unlimited' } }),
};

/** Whether the policy wants an item of which these sizes are known. */
export function evaluatePolicy(
  policy: OfflineAttachmentCachePolicy,
  metadata: AttachmentMetadata,
  byteSizes: number[],
): EitherResult<boolean> {
  return policy.evaluate(metadata).applyOnOk((decision) => {
    if (decision.status === 'excluded') return false;
    const rule = decision.attachmentPolicy;
    // The limit itself is already too large: with a limit of 1000, [999] passes and [999, 1000]
    // does not.
    return rule.mode !== 'limited' || !byteSizes.some((size) => size >= rule.maxByteSizeExclusive);
  });
}
