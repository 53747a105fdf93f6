import { useComponentToImperativeAPI } from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import { createSingletonCachePromiseFn } from 'corvane-utils';
import { useState } from 'react';
import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsField, SettingsFormDialog, SettingsInput } from '../../frame/index.ts';

type Submission = {
  fileName: string;
  onSubmit: (form: { password: string }) => Promise<EitherResult<unknown>>;
};

function SMIMEIdentitySubmitModal({
  fileName,
  onSubmit,
  onFinish,
}: Submission & { onFinish: () => void }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const [password, setPassword] = useState('');
  const [problem, setProblem] = useState<string>();

  async function submit() {
    setProblem(undefined);
    const result = await onSubmit({ password });
    if (result.isErr()) return setProblem(result.value.message || t('setting.smime.import.failed'));
    void message.success(t('setting.smime.import.success'));
    onFinish();
  }

  return (
    <SettingsFormDialog title={t('setting.smime.import')} onSubmit={submit} onCancel={onFinish}>
      <SettingsField label={t('setting.smime.import.password', { fileName })} error={problem}>
        <SettingsInput
          type="password"
          autoFocus
          value={password}
          onChange={({ target }) => setPassword(target.value)}
        />
      </SettingsField>
    </SettingsFormDialog>
  );
}

export function useImportSMIMEIdentity() {
  const { settingsSDK } = useCoreSDK();
  const { show, ctxHolder } = useComponentToImperativeAPI<Submission>(SMIMEIdentitySubmitModal);

  function importSMIMEIdentity({ email, file }: { email: string; file: File }) {
    const upload = createSingletonCachePromiseFn(() =>
      settingsSDK.uploadSMIMEIdentityToStagingArea({ file }),
    );
    // The file uploads while the user types its password.
    void upload();
    return show({
      fileName: file.name,
      async onSubmit({ password }) {
        const staged = await upload();
        return staged.isErr()
          ? staged
          : settingsSDK.submitSMIMEIdentity({ email, tempId: staged.value.tempId, password });
      },
    });
  }

  return { importSMIMEIdentity, ctxHolder };
}
