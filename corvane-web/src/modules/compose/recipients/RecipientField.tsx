import { MailboxesCombobox, type MailboxesComboboxHandle } from 'corvane-component';
import type { SendMailUser } from 'corvane-core-sdk';
import { type Ref, useImperativeHandle, useRef } from 'react';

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
export function RecipientField({ ref, label, value, onChange, disabled }: RecipientFieldProps) {
  const combobox = useRef<MailboxesComboboxHandle>(null);
  const wrapper = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => ({
    focus: () => combobox.current?.focus(),
    async commit() {
      const input = wrapper.current?.querySelector('input');
      if (!input?.value) return;
      input.blur();
      await new Promise((resolve) => setTimeout(resolve));
    },
  }));
  return (
    <div ref={wrapper}>
      <MailboxesCombobox
        ref={combobox}
        aria-label={label}
        disabled={disabled}
        value={value.map(({ email, name }) => ({ addr: email, name }))}
        onChange={(items) => onChange(items.map(({ addr, name }) => ({ email: addr, name })))}
        onCopyToClipboard={(text) => navigator.clipboard.writeText(text)}
      />
    </div>
  );
}
