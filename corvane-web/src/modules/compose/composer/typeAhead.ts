import { mailBoxToPerson } from 'corvane-spec';
import { convertInputToMailBoxDisplayItems, convertPlainTextToHtml } from 'corvane-utils';
import { startTypeAhead, stopTypeAhead } from '#web/utils/index.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { expectText, findBody } from './composerOwnership.ts';

interface Options {
  /** The sheet of a mail merge has its recipients. */
  isMerge?: boolean;
}

/** For mails that the user has left before they had loaded: takes back what was kept for them. */
const keptTexts = new WeakMap<Composer, () => string>();

/** Keeps what is typed for a mail that opens, after `typed`, until it has loaded. */
export function startMailTypeAhead(
  composer: Composer,
  { typed = keptTexts.get(composer)?.(), ...options }: Options & { typed?: string } = {},
): void {
  startTypeAhead(composer, {
    keepText: (text) => keepTypedText(composer, text, options),
    onType: (text) => void composer.backUpEarlyText(text),
    onTaken: () => composer.takeEarlyText(),
    text: typed,
  });
  void composer.whenEnded().then(() => stopTypeAhead(composer));
}

/** For a mail that the user has left: the text goes where the caret would have been. */
export function keepTypedText(composer: Composer, text: string, { isMerge }: Options): void {
  function keep() {
    composer.takeEarlyText();
    const { toRecipients, ccRecipients, bccRecipients, body } = composer.value.mailData;
    const recipientCount = toRecipients.length + ccRecipients.length + bccRecipients.length;
    if (recipientCount === 0 && !isMerge) {
      composer.setTo(convertInputToMailBoxDisplayItems(text).map(mailBoxToPerson));
      return;
    }
    const isHtml = body.contentType === 'html';
    const opening = isHtml ? `<div>${convertPlainTextToHtml(text)}</div>` : `${text}\n`;
    // An editor that is there already would overwrite the composer's body.
    if (!findBody(composer)?.prependHtml(opening)) composer.setBodyContent(opening + body.content);
  }
  if (composer.value.isDefaultContentReady) {
    keep();
    return;
  }
  const forget = composer.onInitSuccess(() => {
    keptTexts.delete(composer);
    keep();
  });
  keptTexts.set(composer, () => {
    keptTexts.delete(composer);
    forget();
    return text;
  });
  expectText(composer, composer.init());
}
