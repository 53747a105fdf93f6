import {
  CloseIcon,
  CorVaneButton,
  CorVaneTooltip,
  IconButton,
  SuccessIcon,
} from 'corvane-component';
import type { Person } from 'corvane-spec';
import { type MouseEvent, use, useEffect, useRef } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { loadRecipientInput } from '#web/modules/compose/index.ts';
import { ContactSelectContainer } from '#web/modules/people/index.ts';
import { AddButton } from './AddButton.tsx';
import { BorderedField, FieldLine, type InputProps, Stack } from './layout.ts';
import { TypingContext } from './typingContext.ts';
import { PendingFieldsContext } from './useSubmitWhenCompleted.ts';

// The rule editors are lazily loaded themselves, so they can wait for this chunk.
const { useRecipientInput } = await loadRecipientInput();

const Accepted = styled.span`
  display: grid;
  place-items: center;
  height: 32px;
  color: ${({ theme }) => theme.colorTextSuccess};
`;

/** A typed address has its local part for a name, which would hide where the mail goes. */
const toShownMailbox = ({ email, name }: Person) => ({
  email,
  name: email.startsWith(`${name}@`) ? '' : name,
});

/** Holds one email address, and completes a typed name to one. */
function MailRuleAutoForwardRecipientInput({
  value,
  onChange,
  disabled = false,
}: InputProps<Person | undefined>) {
  const { t } = useTranslation();
  const pendingFields = use(PendingFieldsContext);
  const noteTyping = use(TypingContext);
  const { node, commit } = useRecipientInput({
    label: t('setting.autoForward.target'),
    placeholder: t('setting.rules.addressPlaceholder'),
    value: value ? [toShownMailbox(value)] : [],
    onChange: ([recipient]) => onChange(recipient),
    onTyping: (typed) => noteTyping(typed && (() => onChange(typed[0]))),
    disabled,
    maxCount: 1,
    disableCommand: true,
    itemHeight: 22,
  });
  useEffect(() => {
    pendingFields.add(commit);
    return () => void pendingFields.delete(commit);
  });
  return (
    <BorderedField aria-disabled={disabled}>
      <ContactSelectContainer>{node}</ContactSelectContainer>
    </BorderedField>
  );
}

const isolate = (handle: () => unknown) => (event: MouseEvent) => {
  event.preventDefault();
  event.stopPropagation();
  handle();
};

interface ForwardTargetProps {
  value?: Person & { verified?: boolean };
  onChange: (value: Person | undefined) => void;
  onDelete: () => void;
  disabled?: boolean;
  disabledDelete?: boolean;
  onVerify?: (email: string) => unknown;
}

function ForwardTarget({ onDelete, disabledDelete, onVerify, ...input }: ForwardTargetProps) {
  const { t } = useTranslation();
  const { value, disabled } = input;
  const accepted = t('setting.mailSetting.mailFilterRule.autoForward.accept');
  return (
    <FieldLine>
      <MailRuleAutoForwardRecipientInput {...input} />
      <IconButton
        title={t('misctext.remove')}
        icon={<CloseIcon size={14} />}
        disabled={disabledDelete}
        onClick={isolate(onDelete)}
      />
      {value?.verified && (
        <CorVaneTooltip title={accepted}>
          <Accepted role="img" aria-label={accepted}>
            <SuccessIcon size={16} />
          </Accepted>
        </CorVaneTooltip>
      )}
      {onVerify && value && (
        <CorVaneButton
          type="link"
          disabled={disabled}
          onClick={isolate(() => onVerify(value.email))}
        >
          {t('setting.mailSetting.mailFilterRule.autoForward.manually')}
        </CorVaneButton>
      )}
    </FieldLine>
  );
}

/** The rows of a rule's forward targets. An empty list shows one empty row. */
export function ForwardTargetList<Item extends { key: string }>({
  value,
  onChange,
  disabled,
  createKey,
  createItem,
  describe,
}: {
  value: Item[];
  onChange: (items: Item[]) => void;
  disabled?: boolean;
  createKey: () => string;
  /** The item of a target that the user has entered, which nobody has confirmed yet. */
  createItem: (key: string, mailbox?: Person) => Item;
  describe: (item: Item) => Pick<ForwardTargetProps, 'value' | 'onVerify'>;
}) {
  const { t } = useTranslation();
  const addButton = useRef<HTMLButtonElement>(null);
  const items = value.length > 0 ? value : [createItem('first')];
  return (
    <Stack>
      {items.map((item, index) => (
        <ForwardTarget
          key={item.key}
          {...describe(item)}
          disabled={disabled}
          disabledDelete={disabled || items.length === 1}
          onChange={(mailbox) => {
            const isUnchanged = mailbox?.email === describe(item).value?.email;
            if (!isUnchanged) onChange(items.with(index, createItem(item.key, mailbox)));
          }}
          onDelete={() => {
            onChange(items.toSpliced(index, 1));
            addButton.current?.focus();
          }}
        />
      ))}
      <AddButton
        ref={addButton}
        disabled={disabled}
        onClick={() => onChange([...items, createItem(createKey())])}
      >
        {t('setting.rules.addTarget')}
      </AddButton>
    </Stack>
  );
}
