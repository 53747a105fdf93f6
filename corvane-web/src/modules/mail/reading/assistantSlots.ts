import type { MailDetail } from 'corvane-core-sdk';
import type { CSSProperties } from 'react';

// This client has no assistant yet. These are the places where its features join a mail card.

export interface AiReplySelection {
  aiFeedGenerator: unknown;
  needUserPrompt?: boolean;
  placeholder?: string;
}

export interface AiReplyProps {
  mailData: MailDetail;
  containerStyle?: CSSProperties;
  currentUser?: { name?: string; email?: string };
  aiPower?: unknown;
  onAiReplySelect: (selection: AiReplySelection) => void;
}

export const AiPowerReplyActionsUseDropdown = (_props: AiReplyProps) => null;

/** Undefined hides the menu entry. */
export const useMailAiSummary = (_mailId: string): { show: () => void } | undefined => undefined;
