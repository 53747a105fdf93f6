import { Input } from 'antd';
import { useRunningFn } from 'corvane-component';
import { MailNavNameLengthLimit } from 'corvane-core-sdk/constants';
import { useState } from 'react';
import { CorVaneModal } from '#web/components/index.ts';
import type { CommandResult } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

export interface NameDialogProps {
  title: string;
  okText: string;
  initialName?: string;
  /** The dialog stays open for another try when this fails. */
  onSubmit: (name: string) => Promise<CommandResult>;
  onFinish: () => void;
}

export function NameDialog({ title, okText, initialName, onSubmit, onFinish }: NameDialogProps) {
  const { t } = useTranslation();
  const [name, setName] = useState(initialName ?? '');
  const [isSaving, save] = useRunningFn(async () => {
    if ((await onSubmit(name)).isSuccess) onFinish();
  });
  const isEmpty = name.trim() === '';
  const submit = () => isEmpty || isSaving || void save();

  return (
    <CorVaneModal
      open
      size={400}
      titleOption={{ title, closable: true }}
      okText={okText}
      okButtonProps={{ disabled: isEmpty, loading: isSaving }}
      onOk={submit}
      onCancel={() => onFinish()}
    >
      <Input
        autoFocus
        value={name}
        maxLength={MailNavNameLengthLimit}
        aria-label={t('misctext.name')}
        placeholder={t('misctext.name')}
        onFocus={({ target }) => target.select()}
        onChange={({ target }) => setName(target.value)}
        onPressEnter={({ nativeEvent }) => nativeEvent.isComposing || submit()}
      />
    </CorVaneModal>
  );
}
