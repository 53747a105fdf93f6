import {
  CorVaneButton,
  CorVaneTooltip,
  InfoIcon,
  textEllipsisCss,
  useReactiveValue,
} from 'corvane-component';
import type { PopAccountInfo } from 'corvane-core-sdk';
import { NumericBoolean, PopAccountTypes, toNumericBoolean } from 'corvane-interface';
import { styled } from 'styled-components';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  actionsColumn,
  createAccountPage,
  SettingsDescription,
  SettingsEmpty,
  SettingsPage,
  SettingsSavingSwitch,
  SettingsTable,
  SettingsToolbar,
  useSettingsFeedback,
} from '../frame/index.ts';
import { usePopAccountEditorModal } from './usePopAccountEditorModal.tsx';

const Address = styled.div`
  display: flex;
  align-items: center;
  gap: 4px;

  > :first-child {
    ${textEllipsisCss}
  }
`;

function usePopAccounts() {
  const model = useCoreSDK().settingsSDK.getPopAccountsRM();
  return { model, ...useReactiveValue(model).value };
}

function OtherPopContent(page: AccountPageProps) {
  const { t } = useTranslation();
  const { check, confirm } = useSettingsFeedback();
  const { model, popAccounts, isLoading, error } = usePopAccounts();
  const { showModal, createPallwickMailPop, modalPlaceholder } = usePopAccountEditorModal();

  async function remove({ popEmail, accountType }: PopAccountInfo) {
    const question = t('setting.otherPop.remove.confirm', { email: popEmail });
    if (!(await confirm(question, t('misctext.remove')))) return;
    check(await model.delete({ popEmail, accountType }), 'misctext.removeFailure');
  }

  const pallwickHint = t('pallmail.pallwick.pop.accountPrompt');
  const renderAddress = ({ popEmail, accountType }: PopAccountInfo) => (
    <Address>
      <span title={popEmail}>{popEmail}</span>
      {accountType !== PopAccountTypes.Normal && (
        <CorVaneTooltip title={pallwickHint}>
          <span role="img" aria-label={pallwickHint} style={{ display: 'flex' }}>
            <InfoIcon size={14} />
          </span>
        </CorVaneTooltip>
      )}
    </Address>
  );
  const renderSwitch = ({ popEmail, accountType, autoReceive }: PopAccountInfo) => (
    <SettingsSavingSwitch
      size="small"
      aria-label={popEmail}
      checked={autoReceive === NumericBoolean.True}
      onSave={async (receive) =>
        check(
          await model.updateRetrival({
            popEmail,
            accountType,
            receive,
            autoReceive: toNumericBoolean(receive),
          }),
        )
      }
    />
  );
  const renderActions = (account: PopAccountInfo) => (
    <>
      <CorVaneButton type="link" onClick={() => showModal(account)}>
        {t('misctext.edit')}
      </CorVaneButton>
      <CorVaneButton type="link" danger onClick={() => remove(account)}>
        {t('misctext.remove')}
      </CorVaneButton>
    </>
  );

  const hasPallwick = popAccounts.some(
    ({ accountType }) => accountType === PopAccountTypes.Pallwick,
  );
  const list = (
    <>
      <SettingsDescription>{t('setting.otherPop.description')}</SettingsDescription>
      <SettingsToolbar>
        <CorVaneButton type="primary" disabled={isLoading} onClick={() => showModal()}>
          {t('setting.menu.mailSettings.addMailBox')}
        </CorVaneButton>
        <CorVaneButton disabled={isLoading || hasPallwick} onClick={createPallwickMailPop}>
          {t('setting.otherPop.addPallwick')}
        </CorVaneButton>
      </SettingsToolbar>
      <SettingsTable
        rowKey={({ popEmail, accountType }) => `${accountType}:${popEmail}`}
        dataSource={popAccounts}
        loading={isLoading}
        error={error}
        reload={() => model.reload()}
        emptyContent={<SettingsEmpty title={t('setting.otherPop.empty')} />}
        columns={[
          { key: 'account', title: t('setting.otherPop.email'), render: renderAddress },
          {
            key: 'count',
            title: t('setting.otherPop.count'),
            width: 96,
            render: ({ totalEmailNum }) => totalEmailNum,
          },
          {
            key: 'collect',
            title: t('setting.otherPop.collect'),
            width: 190,
            render: renderSwitch,
          },
          actionsColumn(t, 190, renderActions),
        ]}
      />
    </>
  );
  return (
    <>
      <SettingsPage {...page} content={list} />
      {modalPlaceholder}
    </>
  );
}

export const OtherPop = createAccountPage('setting.menu.mailSettings.otherPop', OtherPopContent);
