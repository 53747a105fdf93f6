import * as domUtils from '../dom/domUtils.ts';
import { getMessage } from '../i18n/ravelinI18next.ts';
import { div, escapeHtml } from '../templates/runtime.ts';
import type { RefusedFiles } from '../upload/FileQueue.ts';

const shownMs = { error: 5000, prompt: 3000 };

let hideShown: () => void = () => undefined;

/** Takes a text or its key, or what a failed operation has rejected with. */
export function showErrorTitleTips(error: unknown): void {
  showTitleTips(getErrorText(error), 'error');
}

export function showPromptTitleTips({ text }: { text: string }): void {
  showTitleTips(text, 'prompt');
}

/** A notice at the top of the page, which goes by itself. The next one replaces it. */
function showTitleTips(text: string, kind: keyof typeof shownMs): void {
  hideShown();
  const role = kind === 'error' ? 'alert' : 'status';
  const markup = div(`e_title_tips e_title_tips_${kind}`, { role }, escapeHtml(text));
  const notice = domUtils.append(document.body, markup);
  const timer = setTimeout(() => hideShown(), shownMs[kind]);
  hideShown = () => {
    clearTimeout(timer);
    notice.remove();
  };
}

function getErrorText(error: unknown): string {
  if (typeof error === 'string') return getMessage(error);
  const { msg, reason, fileNames } = (error ?? {}) as { msg?: string } & Partial<RefusedFiles>;
  if (reason === 'EXT_NAME_REJECT') {
    return getMessage('editor.image.refused', fileNames?.join(', '));
  }
  return msg || getMessage('editor.error.unknown');
}
