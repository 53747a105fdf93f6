/*
 * Renders the body of an imported mail, as HTML if it has an HTML part and as plain text
 * otherwise. The chosen text first passes through the shared body hook, whose isHtml result
 * decides between the two views. Links in both views go through the same click handler.
 */
import type { PstMailDetail } from 'corvane-core-sdk/pst';
import { processHtmlNbsp } from 'corvane-utils';
import { useMemo, useState } from 'react';
import { useTheme } from 'styled-components';
import { isDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useHostImageCopy } from '../body/images/useHostImageCopy.ts';
import {
  HtmlBodyView,
  PlainTextRenderer,
  useBodyLinkClickHandler,
  useBodySourceOptions,
  useDisplayableBody,
} from '../body/index.ts';

/** Unlike the body of an account's mail, it has no image preview and no buttons that act. */
export function PstMailBody({ bodyHtml, bodyText }: PstMailDetail['body']) {
  const { t } = useTranslation();
  // HTML wins when both parts exist, and an empty HTML string still counts as HTML. With neither,
  // the body is empty plain text.
  const { body, isHtml } = useDisplayableBody(bodyHtml ?? bodyText ?? '', bodyHtml !== undefined);
  const html = useMemo(() => (isHtml ? processHtmlNbsp(body) : undefined), [body, isHtml]);
  const sourceOptions = useBodySourceOptions();
  const isDarkTheme = useTheme().colorScheme === 'dark';
  const openLink = useBodyLinkClickHandler({});
  // State and not a ref, so that setting the rendered element causes a render in which the image
  // copy hook receives it.
  const [root, setRoot] = useState<HTMLElement>();
  useHostImageCopy(root);

  // html is undefined exactly when the body isn't HTML; an empty string still goes to the HTML
  // view.
  if (html === undefined) {
    return <PlainTextRenderer text={body} enableConvertEmailAndUriToLinks onLinkClick={openLink} />;
  }
  return (
    <HtmlBodyView
      {...sourceOptions}
      body={html}
      title={t('mail.body.title')}
      autoDarkMode={isDarkTheme}
      shouldReplaceImageForCopy={isDownloadAttachmentSchemeUri}
      onElementClick={(_event, { href }) => void (href && openLink(href))}
      onRendered={setRoot}
    />
  );
}
