import { mailBoxToPerson, type Person, personToMailBox } from 'corvane-spec';
import { useMemo } from 'react';
import { ContactSelectInput, type ContactSelectInputProps } from './ContactSelectInput.tsx';

type FormInputProps = Omit<ContactSelectInputProps, 'value' | 'onChange' | 'onTyping'> & {
  value?: readonly Person[];
  onChange?: (people: Person[]) => void;
  /** As that of `ContactSelectInput`. */
  onTyping?: (people: Person[] | undefined) => void;
};

/** A `ContactSelectInput` for a form that holds people. */
export function ContactSelectFormInput({ value, onChange, onTyping, ...input }: FormInputProps) {
  const mailboxes = useMemo(() => value?.map(personToMailBox), [value]);
  return (
    <ContactSelectInput
      {...input}
      value={mailboxes}
      onChange={(next) => onChange?.(next.map(mailBoxToPerson))}
      onTyping={(typed) => onTyping?.(typed?.map(mailBoxToPerson))}
    />
  );
}
