import { useObservable } from 'corvane-component';
import { replaceCidWithUrlInHtml } from 'corvane-utils/dom';
import { HtmlRendererV2 } from 'mail-html-renderer';
import { useMemo } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PlainTextRenderer, useDisplayableBody } from '#web/modules/mail/index.ts';
import { darkScheme } from '../shared/darkScheme.ts';
import type { PreviewedMail } from './loadPreviewedMail.ts';

/** The main process opens web links in the browser, and mailto links in a compose tab. */
function openLink(url: string | undefined): void {
  if (url && !url.startsWith('#')) window.open(url, '_blank', 'noopener');
}

export function PreviewBody({ mail, imageUrls }: PreviewedMail) {
  const { t } = useTranslation();
  const isDark = useObservable(darkScheme);
  const { body, isHtml } = useDisplayableBody(mail.body, mail.isHtml);
  const html = useMemo(
    () => isHtml && replaceCidWithUrlInHtml({ html: body, cidToUrlMap: imageUrls }),
    [body, isHtml, imageUrls],
  );
  if (html === false) {
    return <PlainTextRenderer text={body} enableConvertEmailAndUriToLinks onLinkClick={openLink} />;
  }
  return (
    <HtmlRendererV2
      body={html}
      title={t('previewEml.body')}
      autoDarkMode={isDark}
      // A file from anywhere must not tell its author that it was opened.
      blockRemoteContent
      onElementClick={(_event, { href }) => openLink(href)}
    />
  );
}
