import type { SendMailUser } from 'corvane-core-sdk';
import type { ReactNode, Ref } from 'react';

export interface RecipientFieldHandle {
  focus(): void;
  /** Turns text that is still being typed into recipients, and resolves once names are completed. */
  commit(): Promise<void>;
}

export interface RecipientFieldProps {
  ref?: Ref<RecipientFieldHandle>;
  /** The accessible name of the input. The page renders the visible label and the row's border. */
  label: string;
  value: SendMailUser[];
  onChange: (recipients: SendMailUser[]) => void;
  disabled?: boolean;
  maxCollapsedMailboxesCount?: number;
  /** What the page knows to be wrong with an address. */
  getRecipientStatus?: (email: string) => { message: string } | undefined;
}

/** The borderless To, Cc or Bcc input of a compose page. */
export function RecipientField(_props: RecipientFieldProps): ReactNode {
  return null;
}
