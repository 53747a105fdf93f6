import { whenRead } from 'corvane-utils/dom';
import * as domUtils from '../dom/domUtils.ts';
import { getMessage } from '../i18n/ravelinI18next.ts';
import { div, escapeHtml } from '../templates/runtime.ts';
import type { RefusedFiles } from '../upload/FileQueue.ts';

const promptMs = 3000;

let hideShown: () => void = () => undefined;

/** Takes a text or its key, or what a failed operation has rejected with. */
export function showErrorTitleTips(error: unknown): void {
  showTitleTips(getErrorText(error), 'error');
}

export function showPromptTitleTips({ text }: { text: string }): void {
  showTitleTips(text, 'prompt');
}

/**
 * A notice at the top of the page, which goes by itself, or with a click. The next one replaces it. An
 * error stays until the user has had the time to read it.
 */
function showTitleTips(text: string, kind: 'error' | 'prompt'): void {
  hideShown();
  const role = kind === 'error' ? 'alert' : 'status';
  const markup = div(`e_title_tips e_title_tips_${kind}`, { role }, escapeHtml(text));
  const notice = domUtils.append(document.body, markup);
  const hide = () => hideShown();
  notice.addEventListener('click', hide);
  const timer = kind === 'prompt' ? setTimeout(hide, promptMs) : undefined;
  const stopWaiting = kind === 'error' ? whenRead(notice, hide) : undefined;
  hideShown = () => {
    clearTimeout(timer);
    stopWaiting?.();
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
