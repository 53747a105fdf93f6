import {
  MailboxesCombobox,
  type MailboxesComboboxProps,
  type SuggestionSource,
} from 'corvane-component';
import { isEmailAddress, type MailBox } from 'corvane-spec';
import { type MailBoxDisplayItem, readEnteredMailboxes } from 'corvane-utils';
import { type ReactNode, useEffect, useId, useMemo, useRef } from 'react';
import { styled } from 'styled-components';
import {
  useCoreSDK,
  useIsOrgDirectoryEnable,
  useIsOrgSharedContactsEnable,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { noteUnusableText } from '#web/utils/index.ts';
import { PeopleInfoCardMenu } from '../card/PeopleInfoCardMenu.tsx';
import { PeopleNavKey } from '../peopleNavigation.ts';
import { findPeopleSuggestions } from '../suggestions/findPeopleSuggestions.tsx';
import { PeopleSuggestionBaseItem } from '../suggestions/PeopleSuggestionItem.tsx';
import { describeNonAddresses } from './describeNonAddresses.ts';
import { getTypedTextMailboxes } from './typedAddresses.ts';

export const ContactSelectContainer = styled.div`
  box-sizing: border-box;
  min-width: 0;
  max-height: 160px;
  overflow-y: auto;
  padding-left: 11px;
  border: 1px solid ${({ theme }) => theme.colorBorderPrimary};
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorBackgroundContainer};

  &:focus-within {
    border-color: ${({ theme }) => theme.colorLinkPrimary};
  }

  > [role='grid'] {
    min-height: 30px;
    padding-block: 3px;
  }

  /* As high as the first line, which would otherwise scroll. */
  && [data-insertion-area] {
    height: 30px;
  }

  && [data-mailbox]:has([data-fragment]):not([aria-selected='true']) {
    --tag-fill: ${({ theme }) => theme.colorOverlayPress};
    color: inherit;
  }
`;

export interface ContactSelectInputProps
  extends Pick<
    MailboxesComboboxProps,
    'id' | 'aria-label' | 'aria-labelledby' | 'placeholder' | 'disabled' | 'autoFocus'
  > {
  value?: readonly MailBox[];
  onChange?: (mailboxes: MailBoxDisplayItem[]) => void;
  /** Gets the mailboxes with what is being typed, which may not be an address yet, and undefined once nothing is. */
  onTyping?: (mailboxes: MailBoxDisplayItem[] | undefined) => void;
  /** Also accepts a piece of an email address, as an entry without a name. */
  allowText?: boolean;
  className?: string;
}

function useSuggestions(allowText: boolean): SuggestionSource {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const hasDirectory = useIsOrgDirectoryEnable();
  const hasSharedContacts = useIsOrgSharedContactsEnable();

  async function query(text: string) {
    const { suggestions } = await findPeopleSuggestions(peopleSDK, text, [
      PeopleNavKey.Contacts,
      ...(hasDirectory ? [PeopleNavKey.Directory, PeopleNavKey.MailGroup] : []),
      ...(hasSharedContacts ? [PeopleNavKey.SharedContacts] : []),
    ]);
    const people = suggestions.map(({ mailBox, label }) => ({ mailboxes: [mailBox], label }));
    const mailboxes = getTypedTextMailboxes(
      text,
      suggestions.map(({ mailBox }) => mailBox),
    );
    if (!mailboxes) return people;
    const name = t('search.address.text.option');
    const title = `${name} ${text}`;
    const label = (
      <PeopleSuggestionBaseItem
        compact
        name={name}
        address={text}
        title={title}
        highlightKeywords={[text]}
      />
    );
    const typed = { mailboxes, label, text: title };
    // Enter takes the first suggestion, which must be one that the field accepts.
    const isAcceptable = allowText || mailboxes.every(({ addr }) => isEmailAddress(addr));
    return isAcceptable ? [typed, ...people] : [...people, typed];
  }
  return { query };
}

/** A form field of email addresses as tags, with suggestions from the account's people. */
export function ContactSelectInput({
  value,
  onChange,
  onTyping,
  allowText = false,
  className,
  ...inputProps
}: ContactSelectInputProps) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const refusalKey = useId();
  const container = useRef<HTMLDivElement>(null);
  useEffect(() => () => message.destroy(refusalKey), [message, refusalKey]);
  const items = useMemo(
    () => (value ?? []).map(({ addr, name = '' }) => ({ addr, name })),
    [value],
  );

  const isKept = ({ addr }: MailBox) =>
    allowText || isEmailAddress(addr) || items.some((item) => item.addr === addr);

  /** Tells the user what is no address, and returns it. */
  function findRefused(mailboxes: readonly MailBox[]): string[] {
    const refused = mailboxes.filter((item) => !isKept(item)).map(({ addr }) => addr);
    if (refused.length === 0) message.destroy(refusalKey);
    else void message.error({ content: describeNonAddresses(t, refused), key: refusalKey });
    return refused;
  }

  function accepts(typed: MailBox[]): boolean {
    if (findRefused(typed).length === 0) return true;
    const field = container.current?.querySelector('input');
    if (field) noteUnusableText(field, () => findRefused(typed));
    return false;
  }

  function handleChange(next: MailBoxDisplayItem[]) {
    findRefused(next);
    onChange?.(next.filter(isKept));
  }

  function renderTag({ addr, name }: MailBoxDisplayItem, content: ReactNode) {
    return (
      <PeopleInfoCardMenu address={addr} displayName={name} placement="bottomLeft">
        <span style={{ minWidth: 0 }} data-fragment={(allowText && !name) || undefined}>
          {content}
        </span>
      </PeopleInfoCardMenu>
    );
  }

  return (
    <ContactSelectContainer ref={container} className={className}>
      <MailboxesCombobox
        {...inputProps}
        value={items}
        accepts={accepts}
        suggestion={useSuggestions(allowText)}
        parseInput={readEnteredMailboxes}
        renderWrapper={renderTag}
        onChange={handleChange}
        onTyping={onTyping}
        onCopyToClipboard={(text) => navigator.clipboard.writeText(text)}
      />
    </ContactSelectContainer>
  );
}
