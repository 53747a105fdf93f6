import type { ComponentType } from 'react';

export interface DetailHeaderAction {
  title: string;
  Icon: ComponentType<{ size?: number }>;
  action: () => void;
}

export interface DetailPaneProps {
  /** When the user asked for the item, in epoch milliseconds. */
  readTiming?: { startedAtMs: number };
  extraHeaderActions?: readonly DetailHeaderAction[];
}

export function MailDetailV2(_props: DetailPaneProps & { mailId: string }) {
  return null;
}

export function SessionDetailV2(
  _props: DetailPaneProps & { sessionId: string; locateMailId?: string },
) {
  return null;
}
