import type { EitherResult } from 'corvane-err-utils';
import type { ReactNode } from 'react';

/** Shows a toast; nobody needs to wait for the promise. */
type ShowMessage = (content: ReactNode | MessageOptions) => PromiseLike<unknown>;

export type MessageOptions = {
  content: ReactNode;
  /** A toast replaces the one with the same key, and `destroy` closes it. */
  key?: string;
  /**
   * In seconds; 0 keeps the toast until it is destroyed. By default, errors and warnings stay until the
   * user has had the time to read them, and all others for three seconds.
   */
  duration?: number;
};

type NotificationPermissionState = 'granted' | 'denied' | 'prompt';

/** What the host offers around a page: toasts, confirmations, links, downloads, notifications. */
export type UserAgent = {
  message: Record<'error' | 'success' | 'warning' | 'info' | 'loading', ShowMessage> & {
    destroy: (key: string) => void;
    /** Tells screen readers, in a word or two, what others see. They read toasts by themselves. */
    announce: (text: string) => void;
  };
  confirm: (question: {
    title: ReactNode;
    content: ReactNode;
    okText?: string;
    cancelText?: string;
    /** Whether OK deletes something; its button is red. */
    isDestructive?: boolean;
    /**
     * Whether OK can't be undone, as sending can't; the focus then starts on the cancel button. By
     * default, that's so for what is destructive.
     */
    isFinal?: boolean;
  }) => Promise<{
    /** Whether OK was chosen. */
    isConfirmed: boolean;
    /** Whether the dialog was closed without choosing either button. */
    isDismissed: boolean;
  }>;
  /** Resolves when the user closes the dialog. */
  alert: (notice: {
    type: 'success' | 'error';
    title: ReactNode;
    content?: ReactNode;
  }) => Promise<void>;
  /** Opens a link in the system's browser, or in the program for its kind. */
  openLinkExternal: (link: { url: string }) => void;
  /** Opens a page in a window of the application; one window serves all calls of a `singletonKey`. */
  openLinkInApp: (
    page: {
      /** The window closes with this account. */
      accountId: string;
    } & (
      | { url: string; title: string }
      | { initialUrl: string; initialTitle: string; singletonKey: string }
    ),
  ) => void;
  downloadFile: (
    accountId: string,
    source: string | Blob,
    fileName?: string,
    onSuccess?: (saved: { filePath: string }) => void,
  ) => Promise<void>;
  /** Downloads an attachment to a private directory and opens it with the system's program. */
  downloadFileToTempAndOpen?: (file: {
    accountId: string;
    uri: string;
    fileName: string;
  }) => Promise<EitherResult<unknown>>;
  /**
   * Makes the host ask before it quits, until the returned function is called. A draft that is described
   * has a text of its own from `markUnfinishedWork`.
   */
  markUnsavedDraft?: (draft?: { isDescribed: boolean }) => () => void;
  /**
   * The same for an account's work that would stop halfway, with a text for the question, and perhaps one
   * for the next start if the application has ended before it was done.
   */
  markUnfinishedWork?: (work: {
    accountId: string;
    text: string;
    interruptedText?: string;
  }) => () => void;
  /** Calls `save` before the application ends, which waits some seconds for it. */
  beforeQuit?: (save: () => Promise<unknown>) => () => void;
  notification?: {
    permission: NotificationPermissionState;
    requestPermission: () => Promise<NotificationPermissionState>;
    showNotification: (notification: {
      title: string;
      body: string;
      onClick?: () => void;
      tag?: string;
      durationSecond?: number;
    }) => void;
  };
};
