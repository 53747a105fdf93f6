import { TextStyleButton, useReactiveValue } from 'corvane-component';
import type { SharedMember, SharedMemberRef } from 'corvane-request-routes';
import { useContext, useMemo, useState } from 'react';
import { Select } from '#web/components/index.ts';
import { useCoreSDK, useDebouncedValue, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PeopleInfoCardMenu } from '#web/modules/people/index.ts';
import { ControlLabelContext } from '../frame/index.ts';

export const toMemberRef = (email: string): SharedMemberRef => ({ value: email, type: 'USER' });

const searchDelayMs = 150;

type PickerProps = {
  members: readonly SharedMemberRef[];
  onChange: (members: SharedMemberRef[]) => void;
  disabled?: boolean;
};

function MemberPicker({ members, onChange, disabled }: PickerProps) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const ownEmail = useUserSetting('email');
  const [typed, setTyped] = useState('');
  const wanted = typed.trim();
  const keyword = useDebouncedValue(wanted, searchDelayMs);
  const search = useMemo(
    () => (keyword ? peopleSDK.getDirectoryAccountListRM(keyword) : undefined),
    [peopleSDK, keyword],
  );
  const found = useReactiveValue(search).value;
  // Enter would pick someone from the results for an earlier text.
  const results = wanted && keyword === wanted ? found : undefined;
  const excluded = [ownEmail, ...members.map(({ value }) => value)];
  const people = (results?.entries ?? []).filter(({ email }) => !excluded.includes(email));
  const emptyKey = results?.error ? 'misctext.loadFailed' : 'setting.delegation.noMatch';
  const isLoading = !results || results.isLoading;

  return (
    <Select<string[]>
      {...useContext(ControlLabelContext)}
      autoFocus
      mode="multiple"
      virtual={false}
      disabled={disabled}
      suffix={null}
      placeholder={t('setting.accountAndSecurity.delegateMailbox.memberPlaceholder')}
      showSearch={{ filterOption: false, searchValue: typed, onSearch: setTyped }}
      // The input is empty while the list is closed, and would bring the old text back.
      onOpenChange={(isOpen) => isOpen || setTyped('')}
      // Without content, the list stays closed.
      notFoundContent={wanted && t(isLoading ? 'misctext.loading' : emptyKey)}
      options={people.map(({ email, name }) => ({ value: email, label: `${name} <${email}>` }))}
      value={members.map(({ value }) => value)}
      onChange={(emails) => {
        setTyped('');
        onChange(emails.map(toMemberRef));
      }}
    />
  );
}

/** Picks colleagues from the directory, or shows the one whose rights are being edited. */
export function DelegateMemberInput({
  editingItem,
  onCancel,
  ...picker
}: PickerProps & { editingItem?: SharedMember; onCancel: () => void }) {
  if (!editingItem) return <MemberPicker {...picker} />;
  const { value, name } = editingItem;
  return (
    <div>
      <PeopleInfoCardMenu
        address={value}
        displayName={name || value}
        // The card's actions leave the settings, and the dialog would stay on top.
        onActionClick={onCancel}
      >
        <TextStyleButton>{name || value}</TextStyleButton>
      </PeopleInfoCardMenu>
    </div>
  );
}
