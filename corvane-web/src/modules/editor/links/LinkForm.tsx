import { Button, Input, type InputRef } from 'antd';
import { isScriptProtocolHref } from 'editor-content';
import { useEffect, useId, useRef, useState } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PanelForm } from '../popovers/panelStyles.ts';
import type { LinkFormValues } from './linkEditing.ts';

interface LinkFormProps {
  initial: LinkFormValues;
  onSave: (url: string, text: string) => void;
  onCancel: () => void;
}

export function LinkForm({ initial, onSave, onCancel }: LinkFormProps) {
  const { t } = useTranslation();
  const id = useId();
  const urlInput = useRef<InputRef>(null);
  const [url, setUrl] = useState(initial.url);
  const [text, setText] = useState(initial.text);
  const isRefused = isScriptProtocolHref(url);
  const canSave = url.trim() !== '' && !isRefused;

  useEffect(() => urlInput.current?.focus({ preventScroll: true, cursor: 'all' }), []);

  return (
    <PanelForm
      onSubmit={(event) => {
        event.preventDefault();
        // The editor may be part of a larger form.
        event.stopPropagation();
        if (canSave) onSave(url.trim(), text);
      }}
    >
      {!(initial.target instanceof HTMLImageElement) && (
        <label htmlFor={`${id}-text`}>
          {t('editor.rooster.link.text')}
          <Input id={`${id}-text`} value={text} onChange={(event) => setText(event.target.value)} />
        </label>
      )}
      <label htmlFor={`${id}-url`}>
        {t('editor.rooster.link.url')}
        <Input
          ref={urlInput}
          id={`${id}-url`}
          placeholder="https://"
          status={isRefused ? 'error' : undefined}
          value={url}
          onChange={(event) => setUrl(event.target.value)}
        />
      </label>
      <footer>
        <Button onClick={onCancel}>{t('misctext.cancel')}</Button>
        <Button type="primary" htmlType="submit" disabled={!canSave}>
          {t('misctext.save')}
        </Button>
      </footer>
    </PanelForm>
  );
}
