import { CorVaneButton, CorVaneCheckbox, InfoIcon } from 'corvane-component';
import type { UserMessageRule } from 'corvane-request-routes';
import { isSameEmail } from 'corvane-spec';
import { useState } from 'react';
import { styled } from 'styled-components';
import { designSpecConfirmProps } from '#web/components/index.ts';
import { useGlobalModal } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsInline } from '../../frame/index.ts';
import { Stack } from '../inputs/layout.ts';

type Actions = UserMessageRule['actions'];

type ConfirmationRequest = { kind: 'none' | 'newTargets' | 'pendingTargets'; targets: string[] };

type ConfirmationResult =
  { kind: 'confirmed'; resendVerification: boolean } | { kind: 'cancelled' };

/** New targets come first; otherwise those that the rule still waits for. */
export function getForwardConfirmationRequest(
  next: Actions,
  stored?: Actions,
): ConfirmationRequest {
  const emails = (next.autoForwardTo ?? []).map(({ forwardTo }) => forwardTo);
  const findStored = (email: string) =>
    stored?.autoForwardTo?.find(({ forwardTo }) => isSameEmail(forwardTo, email));
  const added = emails.filter((email) => !findStored(email));
  if (added.length > 0) return { kind: 'newTargets', targets: added };
  const pending = emails.filter((email) => findStored(email)?.activeStatus === 'PENDING');
  return { kind: pending.length > 0 ? 'pendingTargets' : 'none', targets: pending };
}

const Targets = styled.ul`
  margin: 0;
  padding-inline-start: 20px;
  font-weight: 500;
  overflow-wrap: anywhere;
`;

function AutoForwardSaveConfirmationPanel({
  request: { kind, targets },
  onComplete,
}: {
  request: ConfirmationRequest;
  onComplete: (result: ConfirmationResult) => void;
}) {
  const { t } = useTranslation();
  const [resendVerification, setResendVerification] = useState(false);
  const isNew = kind === 'newTargets';
  return (
    <Stack>
      <div>{t(isNew ? 'setting.rules.forward.new' : 'setting.rules.forward.pending')}</div>
      <Targets>
        {targets.map((email) => (
          <li key={email}>{email}</li>
        ))}
      </Targets>
      {!isNew && (
        <CorVaneCheckbox
          checked={resendVerification}
          onChange={({ target }) => setResendVerification(target.checked)}
        >
          {t('setting.rules.forward.resend')}
        </CorVaneCheckbox>
      )}
      <SettingsInline style={{ justifyContent: 'end', marginTop: 8 }}>
        <CorVaneButton onClick={() => onComplete({ kind: 'cancelled' })}>
          {t('misctext.cancel')}
        </CorVaneButton>
        <CorVaneButton
          type="primary"
          onClick={() => onComplete({ kind: 'confirmed', resendVerification })}
        >
          {t('setting.rules.forward.save')}
        </CorVaneButton>
      </SettingsInline>
    </Stack>
  );
}

export function useAutoForwardSaveConfirmation() {
  const { t } = useTranslation();
  const modal = useGlobalModal();
  return async (request: ConfirmationRequest): Promise<ConfirmationResult> => {
    if (request.kind === 'none' || request.targets.length === 0) {
      return { kind: 'confirmed', resendVerification: false };
    }
    const title = request.kind === 'newTargets' ? 'newTargetsTitle' : 'pendingTargetsTitle';
    const { promise, resolve } = Promise.withResolvers<ConfirmationResult>();
    let outcome: ConfirmationResult = { kind: 'cancelled' };
    const dialog = modal.confirm({
      ...designSpecConfirmProps,
      icon: null,
      closable: false,
      footer: null,
      title: (
        <SettingsInline>
          <InfoIcon size={24} aria-hidden />
          {t(`setting.mailSetting.userMessageRule.autoForwardSave.${title}`)}
        </SettingsInline>
      ),
      content: (
        <AutoForwardSaveConfirmationPanel
          request={request}
          onComplete={(result) => {
            outcome = result;
            dialog.destroy();
          }}
        />
      ),
      // The editor can only hand the focus on once this dialog has let go of it.
      afterClose: () => resolve(outcome),
    });
    return promise;
  };
}
