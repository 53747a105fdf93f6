import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

export const LocalStateKey = {
  MailTableToolsDisabled: 'mail-table-tools-disabled',
  MailBodyRendererV2Disabled: 'mail-body-renderer-v2-disabled',
  ComposeShortcutSinglePressSend: 'compose-shortcut-single-press-send',
  EventMentionNoticeConfirmed: 'event-mention-notice-confirmed',
} as const;

/** Flags that belong to this installation rather than to a mailbox. */
export interface LocalStateApi {
  /** Undefined when local storage cannot be read. */
  get: (key: string) => boolean | undefined;
  set: (key: string, value: boolean) => EitherResult<undefined>;
  subscribe: (listener: (key: string) => void) => () => void;
}

/** Each instance has its own listeners, so a page creates one and shares it. */
export function getGlobalLocalStateApi(): LocalStateApi {
  const listeners = new Set<(key: string) => void>();
  return {
    get(key) {
      try {
        return localStorage.getItem(key) === 'true';
      } catch {
        return undefined;
      }
    },
    set(key, value) {
      try {
        localStorage.setItem(key, String(value));
        for (const listener of listeners) listener(key);
        return ok();
      } catch (cause) {
        const detail = cause instanceof Object ? cause.toString() : '';
        return err({
          code: GlobalErrCode.GUIDE_MARK_IS_GUIDE_SHOWN_FAILD,
          reason: `Mark guide: key ${key} is shown Error. ${detail}`,
        });
      }
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
