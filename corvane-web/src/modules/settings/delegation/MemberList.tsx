/*
 * Shows the delegates as a table, with a toolbar above and pagination below, and hands each user
 * action to its owner. The list state comes in as `members`, so this component keeps no state of
 * its own. Adding and editing go to the parent's handlers, while removing goes straight to
 * `members.remove`. A failed load takes over the whole view if nothing was loaded yet; otherwise
 * the old rows stay, with their actions disabled and a retry offered in a banner.
 */
import { CorVaneButton, CorVaneTooltip } from 'corvane-component';
import type { SharedMember } from 'corvane-request-routes';
import { styled } from 'styled-components';
import { Banner } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  actionsColumn,
  SettingsDescription,
  SettingsEmpty,
  SettingsHint,
  SettingsLoadError,
  SettingsTable,
  type SettingsTableColumn,
  SettingsToolbar,
} from '../frame/index.ts';
import type { SharedMembers } from './useSharedMembers.tsx';

const ReadOnlyActions = styled.span`
  display: flex;
  flex-wrap: wrap;
  justify-content: flex-end;
`;

type Handler = (member: SharedMember) => unknown;

function MemberActions({
  member,
  disabled,
  onEdit,
  onRemove,
}: {
  member: SharedMember;
  disabled: boolean;
  onEdit: Handler;
  onRemove: Handler;
}) {
  const { t } = useTranslation();
  // Grants whose source is `ADMIN` can be seen here but not edited or removed, whatever the load
  // state is.
  const isReadOnly = member.source === 'ADMIN';
  const buttons = (
    <>
      <CorVaneButton type="link" disabled={disabled || isReadOnly} onClick={() => onEdit(member)}>
        {t('misctext.edit')}
      </CorVaneButton>
      <CorVaneButton
        type="link"
        danger
        disabled={disabled || isReadOnly}
        onClick={() => onRemove(member)}
      >
        {t('misctext.remove')}
      </CorVaneButton>
    </>
  );
  // The buttons of a read-only row are still rendered, but inside a focusable wrapper that
  // explains why they are disabled.
  if (!isReadOnly) return buttons;
  const reason = t('setting.accountAndSecurity.delegateMailbox.adminReadOnly');
  return (
    <CorVaneTooltip title={reason} trigger={['hover', 'focus']}>
      {/* Disabled buttons take no focus, so this shows the reason to keyboard users. */}
      <ReadOnlyActions role="note" aria-label={reason} tabIndex={0}>
        {buttons}
      </ReadOnlyActions>
    </CorVaneTooltip>
  );
}

/** The delegates of both forms of the page; each brings its own permission columns. */
export function MemberList({
  members,
  columns,
  onAdd,
  onEdit,
}: {
  members: SharedMembers;
  columns: SettingsTableColumn<SharedMember>[];
  onAdd: () => unknown;
  onEdit: Handler;
}) {
  const { t } = useTranslation();
  const { data, loadError, isLoading, reloadCurrentPage } = members;
  // An error that comes with data falls through to the banner below, so a failed reload doesn't
  // take the rows away.
  if (loadError && !data) return <SettingsLoadError error={loadError} reload={reloadCurrentPage} />;

  // Without a name the value takes its place and the hint is left out, so the address doesn't
  // appear twice in a row.
  const renderMember = ({ name, value }: SharedMember) => (
    <>
      {name || value}
      {name && <SettingsHint>{value}</SettingsHint>}
    </>
  );
  const retry = (
    <CorVaneButton size="small" onClick={reloadCurrentPage}>
      {t('misctext.retry')}
    </CorVaneButton>
  );
  // The row key includes the source, so one address that is granted both by an admin and by the
  // user keeps two distinct rows.
  return (
    <>
      <SettingsDescription>{t('setting.delegation.description')}</SettingsDescription>
      <SettingsToolbar>
        <CorVaneButton type="primary" disabled={!data} onClick={() => onAdd()}>
          {t('setting.delegation.add')}
        </CorVaneButton>
        {loadError && (
          <Banner
            role="alert"
            type="error"
            message={t('misctext.list.loadFailed')}
            action={retry}
          />
        )}
      </SettingsToolbar>
      <SettingsTable
        rowKey={({ type, value, source }) => `${source}:${type}:${value}`}
        dataSource={data?.members ?? []}
        loading={isLoading || !data}
        emptyContent={<SettingsEmpty title={t('setting.delegation.empty')} />}
        columns={[
          { key: 'member', title: t('setting.delegation.member'), render: renderMember },
          ...columns,
          actionsColumn<SharedMember>(t, 190, (member) => (
            <MemberActions
              member={member}
              disabled={Boolean(loadError)}
              onEdit={onEdit}
              onRemove={members.remove}
            />
          )),
        ]}
      />
      {members.pagination}
    </>
  );
}
