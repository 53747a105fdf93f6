/*
 * Passes a page's answer to the privacy policy on to the creator's callbacks without arguments;
 * nothing is stored or decided here.
 */
import { BridgeFragment } from 'desktop-bridge';
import type { PrivacyPolicyContract } from '#common/bridge/privacyPolicy.ts';

export function createPrivacyPolicyJSAPI(decisions: {
  onAcceptPrivacyPolicy(): void;
  onDeclinePrivacyPolicy(): void;
}): BridgeFragment<PrivacyPolicyContract> {
  return new BridgeFragment('privacyPolicy', {
    acceptPrivacyPolicy: () => decisions.onAcceptPrivacyPolicy(),
    declinePrivacyPolicy: () => decisions.onDeclinePrivacyPolicy(),
  });
}
