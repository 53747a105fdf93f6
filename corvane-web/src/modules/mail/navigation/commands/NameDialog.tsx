/*
 * Asks for a name in a modal and passes it to onSubmit. The dialog is open for as long as it is
 * mounted, so the caller removes it in onFinish, which runs after a successful submit and on
 * cancel.
 */
import { Input, type InputProps, type InputRef } from 'antd';
import { useRunningFn } from 'corvane-component';
import { MailNavNameLengthLimit } from 'corvane-core-sdk/constants';
import { useLayoutEffect, useRef, useState } from 'react';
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

function NameField(props: InputProps) {
  // The focus effect sits in a component of its own so that it runs when the modal mounts its
  // content, with the ref already set.
  const field = useRef<InputRef>(null);
  // Only now: whoever comes back, as from another program, goes on where they were.
  useLayoutEffect(() => field.current?.focus({ cursor: 'all' }), []);
  return <Input ref={field} {...props} />;
}

export function NameDialog({ title, okText, initialName, onSubmit, onFinish }: NameDialogProps) {
  const { t } = useTranslation();
  // initialName is read on the first render only; a later change of the prop doesn't reach the
  // field.
  const [name, setName] = useState(initialName ?? '');
  const [isSaving, save] = useRunningFn(async () => {
    if ((await onSubmit(name)).isSuccess) onFinish();
  });
  // Trimming serves this check alone: a name of blanks is refused, but " Work " goes to onSubmit
  // with its blanks.
  const isEmpty = name.trim() === '';
  // Enter bypasses the disabled button, so the checks are made here as well. An Enter that merely
  // confirms an input method's candidate is dropped before it gets here.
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
      <NameField
        value={name}
        maxLength={MailNavNameLengthLimit}
        aria-label={t('misctext.name')}
        placeholder={t('misctext.name')}
        onChange={({ target }) => setName(target.value)}
        onPressEnter={({ nativeEvent }) => nativeEvent.isComposing || submit()}
      />
    </CorVaneModal>
  );
}
