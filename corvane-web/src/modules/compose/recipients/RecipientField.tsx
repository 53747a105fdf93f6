import { type Ref, useImperativeHandle } from 'react';
import { type RecipientInputOptions, useRecipientInput } from './useRecipientInput.tsx';

export interface RecipientFieldHandle {
  focus(): void;
  /** Turns text that is still being typed into recipients, and resolves once names are completed. */
  commit(): Promise<unknown>;
}

export interface RecipientFieldProps extends RecipientInputOptions {
  ref?: Ref<RecipientFieldHandle>;
}

/** The borderless To, Cc or Bcc input. The page renders the visible label and the row's border. */
export function RecipientField({ ref, ...options }: RecipientFieldProps) {
  const { node, focus, commit } = useRecipientInput(options);
  useImperativeHandle(ref, () => ({ focus, commit }));
  return node;
}
