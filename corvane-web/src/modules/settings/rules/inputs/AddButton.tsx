import { AddIcon, CorVaneButton } from 'corvane-component';
import type { ComponentProps } from 'react';

/** Appends a row to a list in a rule editor. */
export function AddButton(props: ComponentProps<typeof CorVaneButton>) {
  return (
    <CorVaneButton
      type="link"
      icon={<AddIcon size={14} />}
      style={{ paddingInline: 0 }}
      {...props}
    />
  );
}
