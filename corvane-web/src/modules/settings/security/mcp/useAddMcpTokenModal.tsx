/*
 * Creates an MCP token in two dialogs, first a form and then a view of the new token.
 * useAddMcpTokenModal keeps the current step in one state: showModal opens the form, a created
 * token moves on to the second step, and closing either dialog clears everything. The caller must
 * render modalPlaceholder for the dialogs to appear.
 */
import { isServiceUnreachable } from 'corvane-err-utils';
import { useState } from 'react';
import { CorVaneModal } from '#web/components/index.ts';
import { useCoreSDK, useFeatureSet, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsField,
  SettingsFormDialog,
  SettingsInput,
  SettingsSelect,
} from '../../frame/index.ts';
import { CopyField } from '../CopyField.tsx';
import { type ExpireTimeOption, ExpireTimeOptions, getMcpTokenExpireIn } from './mcpTokenExpiry.ts';

/**
 * The token belongs to the second step alone, so code can read it only after checking the step.
 */
type ModalState = { serviceUrl?: string } & (
  | { step: 'form' }
  | { step: 'request-success'; token: string }
);

function CreateTokenDialog({
  onCreated,
  onCancel,
}: {
  onCreated: (token: string) => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { enableMcpTokenExpiration } = useFeatureSet();
  const showError = useShowError();
  const [comment, setComment] = useState('');
  const [expireTimeOption, setExpireTimeOption] = useState<ExpireTimeOption>(90);

  async function submit() {
    // With the feature off, the select is hidden and expireIn is left undefined, so the preset 90
    // days isn't sent. With it on, 90 becomes 7,776,000 seconds.
    const expireIn = enableMcpTokenExpiration ? getMcpTokenExpireIn(expireTimeOption) : undefined;
    const result = await settingsSDK.createMcpToken({ comment: comment.trim(), expireIn });
    if (result.isOk()) return onCreated(result.value.value);
    // If the service couldn't be reached, the token may still have been created, so the message
    // says unconfirmed instead of failed. The form stays open with its input in both cases.
    showError(
      { ...result.value, traceId: undefined },
      isServiceUnreachable(result.value)
        ? 'ai.mcp.token.create.unconfirmed'
        : 'ai.mcp.token.create.failure',
    );
  }

  const options = ExpireTimeOptions.map((value) => ({
    value,
    label:
      value === 'never'
        ? t('setting.accountAndSecurity.securityInfo.clientPassword.expireTime.infinite')
        : t('ai.mcp.token.expiresInDays', { days: value }),
  }));
  return (
    <SettingsFormDialog
      title={t('ai.mcp.token.create')}
      okDisabled={!comment.trim()}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <SettingsField label={t('setting.security.description')}>
        <SettingsInput
          autoFocus
          maxLength={100}
          placeholder={t('ai.mcp.token.commentPlaceholder')}
          value={comment}
          onChange={({ target }) => setComment(target.value)}
        />
      </SettingsField>
      {enableMcpTokenExpiration && (
        <SettingsField label={t('setting.security.expires')}>
          <SettingsSelect
            width="100%"
            options={options}
            value={expireTimeOption}
            onChange={setExpireTimeOption}
          />
        </SettingsField>
      )}
    </SettingsFormDialog>
  );
}

function CreatedTokenDialog({
  token,
  serviceUrl,
  onClose,
}: {
  token: string;
  serviceUrl?: string;
  onClose: () => void;
}) {
  const { t } = useTranslation();
  // The cancel button is hidden because there is nothing left to undo; the OK button and the close
  // icon both drop the token.
  return (
    <CorVaneModal
      open
      size="S"
      titleOption={{ title: t('ai.mcp.token.created'), closable: true }}
      okText={t('ai.mcp.token.done')}
      cancelButtonProps={{ style: { display: 'none' } }}
      onOk={onClose}
      onCancel={onClose}
    >
      <CopyField
        takesFocus
        label={t('ai.mcp.token')}
        value={token}
        description={t('ai.mcp.token.shownOnce')}
      />
      {serviceUrl && <CopyField label={t('ai.mcp.serviceUrl')} value={serviceUrl} />}
    </CorVaneModal>
  );
}

/** The new token exists only in this dialog's state, until the dialog closes. */
export function useAddMcpTokenModal() {
  const [state, setState] = useState<ModalState>();
  const close = () => setState(undefined);

  // Called as a plain function: used as a component, it would be a new type on each render, and
  // the form would lose its input.
  function renderModal() {
    if (!state) return null;
    // Setting the state replaces the whole object, so the address is carried over by hand to the
    // second step.
    const { serviceUrl } = state;
    if (state.step === 'form') {
      return (
        <CreateTokenDialog
          onCreated={(token) => setState({ serviceUrl, step: 'request-success', token })}
          onCancel={close}
        />
      );
    }
    return <CreatedTokenDialog token={state.token} serviceUrl={serviceUrl} onClose={close} />;
  }

  return {
    showModal: (serviceUrl?: string) => setState({ serviceUrl, step: 'form' }),
    modalPlaceholder: renderModal(),
  };
}
