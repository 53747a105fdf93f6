import { useObservable } from 'corvane-component';
import { replaceCidWithUrlInHtml } from 'corvane-utils/dom';
import { HtmlRendererV2 } from 'mail-html-renderer';
import { useMemo } from 'react';
import { getLinkQuestion } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PlainTextRenderer, useDisplayableBody } from '#web/modules/mail/index.ts';
import { useFeedback } from '#web/modules/shell/index.ts';
import { darkScheme } from '../shared/darkScheme.ts';
import type { PreviewedMail } from './loadPreviewedMail.ts';

export function PreviewBody({ mail, imageUrls }: PreviewedMail) {
  const { t } = useTranslation();
  const { feedback, holders } = useFeedback();
  const isDark = useObservable(darkScheme);
  const { body, isHtml } = useDisplayableBody(mail.body, mail.isHtml);
  const html = useMemo(
    () => isHtml && replaceCidWithUrlInHtml({ html: body, cidToUrlMap: imageUrls }),
    [body, isHtml, imageUrls],
  );

  /** The main process opens web links in the browser, and mailto links in a compose tab. */
  async function openLink(url: string | undefined) {
    if (!url || url.startsWith('#')) return;
    const isSafe = /^mailto:/i.test(url);
    const isWanted =
      isSafe || (await feedback.confirm(getLinkQuestion(t, url, 'external'))).isConfirmed;
    if (isWanted) window.open(url, '_blank', 'noopener');
  }

  return (
    <>
      {holders}
      {html === false ? (
        <PlainTextRenderer text={body} enableConvertEmailAndUriToLinks onLinkClick={openLink} />
      ) : (
        <HtmlRendererV2
          body={html}
          title={t('previewEml.body')}
          autoDarkMode={isDark}
          // A file from anywhere must not tell its author that it was opened.
          blockRemoteContent
          onElementClick={(_event, { href }) => void openLink(href)}
        />
      )}
    </>
  );
}
