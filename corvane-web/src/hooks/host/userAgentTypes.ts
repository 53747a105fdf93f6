import type { ReactNode } from 'react';

/** Shows a toast; nobody needs to wait for the promise. */
type ShowMessage = (content: ReactNode) => PromiseLike<unknown>;

type NotificationPermissionState = 'granted' | 'denied' | 'prompt';

/** What the host offers around a page: toasts, confirmations, links, downloads, notifications. */
export type UserAgent = {
  message: Record<'error' | 'success' | 'warning' | 'info', ShowMessage>;
  confirm: (question: {
    title: ReactNode;
    content: ReactNode;
    okText?: string;
    cancelText?: string;
  }) => Promise<{
    /** Whether OK was chosen. */
    isConfirmed: boolean;
    /** Whether the dialog was closed without choosing either button. */
    isDismissed: boolean;
  }>;
  /** Opens an address in the system's browser. */
  openLinkExternal: (url: string) => void;
  /** Opens a page in a window of the application; one window serves all calls of a `singletonKey`. */
  openLinkInApp: (
    page:
      | { url: string; title: string }
      | { initialUrl: string; initialTitle: string; singletonKey?: string },
  ) => void;
  downloadFile: (
    accountId: string,
    source: string | Blob,
    fileName: string,
    onSuccess?: (saved: { filePath: string }) => void,
  ) => Promise<void>;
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
