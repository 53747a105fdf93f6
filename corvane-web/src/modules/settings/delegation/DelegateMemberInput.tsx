import { TextStyleButton, useReactiveValue } from 'corvane-component';
import type { SharedMember } from 'corvane-request-routes';
import { useContext, useMemo, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { Select } from '#web/components/index.ts';
import { useCoreSDK, useDebouncedValue, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PeopleInfoCardMenu } from '#web/modules/people/index.ts';
import { ControlLabelContext } from '../frame/index.ts';
import type { DelegateChoice } from './useDelegateChoice.ts';

const searchDelayMs = 150;

const UnknownMember = styled.span`
  color: ${({ theme }) => theme.colorTextError};
`;

function MemberPicker({ choice }: { choice: DelegateChoice }) {
  const { members, unknown } = choice;
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const ownEmail = useUserSetting('email');
  const [typed, setTyped] = useState('');
  /** What the user would lose by leaving the field. */
  const unsaved = useRef('');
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

  function type(text: string) {
    unsaved.current = text.trim();
    setTyped(text);
  }
  function leave() {
    if (unsaved.current) choice.leave(unsaved.current);
    type('');
  }

  return (
    <Select<string[]>
      {...useContext(ControlLabelContext)}
      autoFocus
      mode="multiple"
      virtual={false}
      suffix={null}
      placeholder={t('setting.accountAndSecurity.delegateMailbox.memberPlaceholder')}
      showSearch={{ filterOption: false, searchValue: typed, onSearch: type }}
      onInputKeyDown={({ key }) => {
        if (key === 'Escape') unsaved.current = '';
      }}
      // The list closes later than a click on the form's button takes.
      onBlur={leave}
      // The input is empty while the list is closed, and would bring the old text back.
      onOpenChange={(isOpen) => isOpen || leave()}
      // Without content, the list stays closed.
      notFoundContent={wanted && t(isLoading ? 'misctext.loading' : emptyKey)}
      options={people.map(({ email, name }) => ({ value: email, label: `${name} <${email}>` }))}
      value={[...members.map(({ value }) => value), ...unknown.map(({ text }) => text)]}
      labelRender={({ value, label }) =>
        unknown.some(({ text, problem }) => text === value && problem) ? (
          <UnknownMember>{value}</UnknownMember>
        ) : (
          (label ?? value)
        )
      }
      onChange={(values) => {
        type('');
        choice.choose(values);
      }}
    />
  );
}

/** Picks colleagues from the directory, or shows the one whose rights are being edited. */
export function DelegateMemberInput({
  editingItem,
  choice,
  onCancel,
}: {
  editingItem?: SharedMember;
  choice: DelegateChoice;
  onCancel: () => void;
}) {
  if (!editingItem) return <MemberPicker choice={choice} />;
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
