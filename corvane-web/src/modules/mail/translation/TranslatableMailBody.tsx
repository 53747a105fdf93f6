import { MailBody, type MailBodyProps } from '../body/index.ts';
import { TranslationViewer } from './TranslationViewer.tsx';
import type { MailTranslateController } from './useMailDetailTranslateController.ts';

/** The mail's body, or its translation while there is one. */
export function TranslatableMailBody({
  controller,
  ...props
}: MailBodyProps & { controller: MailTranslateController }) {
  const { translation, viewerMode, onTranslationRendered } = controller;
  const source = { body: props.body, isHtml: props.isHtml };

  function onRendered(root: HTMLElement) {
    if (translation) onTranslationRendered(root);
    props.onRendered?.(root);
  }

  // The source goes through the viewer as well, so starting a translation keeps the body's place.
  return (
    <TranslationViewer
      mode={translation ? viewerMode : 'translation-only'}
      source={source}
      translated={translation ?? source}
      renderer={(shown, role) => (
        <MailBody
          {...props}
          {...shown}
          onRendered={role === 'translation' ? onRendered : undefined}
        />
      )}
    />
  );
}
