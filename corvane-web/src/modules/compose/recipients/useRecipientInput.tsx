import type { MailboxesComboboxHandle, MailboxesComboboxProps } from 'corvane-component';
import {
  isValidRecipientAddress,
  mailBoxToPerson,
  type Person,
  personToMailBox,
} from 'corvane-spec';
import { readEnteredMailboxes } from 'corvane-utils';
import { useCallback, useMemo, useRef } from 'react';
import { styled } from 'styled-components';
import { Popover } from '#web/components/index.ts';
import { useIsExternalAddress, useUserSetting } from '#web/hooks/index.ts';
import { useMailGroups } from './groups/useMailGroups.ts';
import {
  ChipContext,
  type RecipientStatus,
  renderRecipientChip,
  useChipStates,
} from './RecipientChip.tsx';
import { RecipientCombobox } from './RecipientCombobox.tsx';
import { BulkRecipientResolutionPanel } from './resolution/BulkRecipientResolutionPanel.tsx';
import { useBulkRecipientResolution } from './resolution/useBulkRecipientResolution.ts';
import { useNameCompletion } from './resolution/useNameCompletion.ts';
import { useQueryProfiles } from './resolution/useQueryProfiles.ts';
import { useContactSuggestion } from './suggestions/suggestionQueries.ts';
import { useSuggestionSource } from './suggestions/useSuggestionSource.tsx';
import { useRecipientList } from './useRecipientList.ts';

const Field = styled.div<{ $itemHeight?: number }>`
  position: relative;
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  align-items: start;

  [data-mailbox] {
    ${({ $itemHeight }) => $itemHeight && `height: ${$itemHeight}px; line-height: ${$itemHeight}px;`}
  }

  /* A name isn't wrong before the directory has been searched for it. */
  [data-mailbox][aria-invalid]:has(> [data-tone='checking']) {
    --tag-fill: ${({ theme }) => theme.colorBackgroundTagPrimary};
  }
`;

const PanelAnchor = styled.span`
  position: absolute;
  bottom: 0;
  left: 0;
  width: 1px;
  height: 1px;
`;

export interface RecipientInputOptions {
  /** The accessible name of the input. */
  label: string;
  placeholder?: string;
  value: Person[];
  onChange: (recipients: Person[]) => void;
  /** Gets the recipients with what is being typed, and undefined once nothing is. */
  onTyping?: (recipients: Person[] | undefined) => void;
  disabled?: boolean;
  /** A full field takes no more text, and its groups can't be expanded. */
  maxCount?: number;
  /** Suggests directory accounts only. */
  accountOnly?: boolean;
  /** Searches for text that starts with a hyphen, instead of reading it as a command. */
  disableCommand?: boolean;
  itemHeight?: number;
  maxCollapsedMailboxesCount?: number;
  /** What the owner knows to be wrong with an address. */
  getRecipientStatus?: (email: string) => RecipientStatus | undefined;
}

/** Recipients as chips, with suggestions, name completion, correction and group expansion. */
export function useRecipientInput(options: RecipientInputOptions) {
  const { value, disabled, maxCount, getRecipientStatus } = options;
  const userEmail = useUserSetting('email');
  const isExternalAddress = useIsExternalAddress();
  const combobox = useRef<MailboxesComboboxHandle>(null);
  const list = useRecipientList(value, (next) => options.onChange(next.slice(0, maxCount)));
  const items = useMemo(() => value.map(personToMailBox), [value]);
  const addresses = useMemo(
    () => value.map(({ email }) => email).filter((email) => email.includes('@')),
    [value],
  );

  const addMailGroup = useCallback(
    (group: Person) => combobox.current?.submit([personToMailBox(group)]),
    [],
  );
  const querySuggestions = useContactSuggestion(options);
  const suggestion = useSuggestionSource(querySuggestions, {
    onAddMailGroup: options.accountOnly ? undefined : addMailGroup,
  });
  const queryProfiles = useQueryProfiles();
  const isBulkRecipientResolutionAvailable = Boolean(userEmail);
  const completion = useNameCompletion(list, userEmail ? queryProfiles : undefined);
  const { openCorrection, panelProps, panelKey } = useBulkRecipientResolution(list, queryProfiles);
  const groups = useMailGroups(disabled || maxCount ? [] : addresses, list, combobox);
  const focus = () => combobox.current?.focus();

  const handleChange: MailboxesComboboxProps['onChange'] = (next, reason) => {
    const recipients = next.map(mailBoxToPerson);
    if (reason === 'replace') list.write(recipients);
    else completion.onInputChange(recipients);
  };

  function handleClick({ addr }: { addr: string }) {
    if (!isBulkRecipientResolutionAvailable || disabled) return;
    if (!isValidRecipientAddress(addr) && !completion.isChecking(addr)) openCorrection(addr);
  }

  function getChipState(address: string) {
    const status = getRecipientStatus?.(address);
    const groupState = groups.isExpanding(address) ? ('expanding' as const) : ('idle' as const);
    return {
      statusMessage: status?.message,
      editHint: status?.editHint,
      isExternal:
        address.includes('@') && isExternalAddress(address) && isValidRecipientAddress(address),
      isChecking: completion.isChecking(address),
      isTooltipDisabled: panelProps !== undefined,
      group: !disabled && groups.isMailGroup(address) ? groupState : undefined,
    };
  }

  const chipStates = useChipStates(getChipState, groups.expand);

  /** Resolves to the recipients once typed text is among them and its names are completed. */
  async function commit() {
    combobox.current?.endEdit();
    await completion.complete();
    return list.valueRef.current.slice(0, maxCount);
  }

  const node = (
    <Field $itemHeight={options.itemHeight}>
      <ChipContext value={chipStates}>
        <RecipientCombobox
          ref={combobox}
          aria-label={options.label}
          placeholder={options.placeholder}
          value={items}
          disabled={disabled}
          maxLength={maxCount !== undefined && value.length >= maxCount ? 0 : undefined}
          maxCollapsedMailboxesCount={options.maxCollapsedMailboxesCount}
          suggestion={suggestion}
          parseInput={readEnteredMailboxes}
          renderWrapper={renderRecipientChip}
          onChange={handleChange}
          onTyping={(typed) => options.onTyping?.(typed?.map(mailBoxToPerson))}
          onClick={handleClick}
        />
      </ChipContext>
      {panelProps && (
        <Popover
          key={panelKey}
          open
          arrow={false}
          trigger="click"
          placement="bottomLeft"
          onOpenChange={panelProps.onClose}
          content={
            <BulkRecipientResolutionPanel
              {...panelProps}
              onClose={() => {
                focus();
                panelProps.onClose();
              }}
              onResolve={(rowId, recipient) => {
                if (panelProps.rows.length === 1) focus();
                panelProps.onResolve(rowId, recipient);
              }}
            />
          }
        >
          <PanelAnchor />
        </Popover>
      )}
    </Field>
  );
  return { node, focus, commit };
}
