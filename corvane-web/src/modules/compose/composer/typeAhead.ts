import { mailBoxToPerson } from 'corvane-spec';
import { convertInputToMailBoxDisplayItems, convertPlainTextToHtml } from 'corvane-utils';
import { startTypeAhead, stopTypeAhead } from '#web/utils/index.ts';
import type { Composer } from '../tabs/composeWindows.ts';

/** Keeps what is typed for a mail that opens, until it has loaded. */
export function startMailTypeAhead(composer: Composer): void {
  startTypeAhead(composer, (text) => {
    const keep = () => keepText(composer, text);
    if (composer.value.isDefaultContentReady) keep();
    else composer.onInitSuccess(keep);
  });
  void composer.whenEnded().then(() => stopTypeAhead(composer));
}

/** For a mail that the user has left: the text goes where the caret would have been. */
function keepText(composer: Composer, text: string): void {
  const { toRecipients, ccRecipients, bccRecipients, body } = composer.value.mailData;
  if (toRecipients.length + ccRecipients.length + bccRecipients.length === 0) {
    composer.setTo(convertInputToMailBoxDisplayItems(text).map(mailBoxToPerson));
  } else {
    const isHtml = body.contentType === 'html';
    const opening = isHtml ? `<div>${convertPlainTextToHtml(text)}</div>` : `${text}\n`;
    composer.setBodyContent(opening + body.content);
  }
}
