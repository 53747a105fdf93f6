/*
 * Shows the MCP service address and the account's MCP tokens, which can be created and deleted
 * here. McpSettingContent picks either the token view or a notice, so the token list is requested
 * by this page only where MCP is enabled. Tokens takes the address and the list from one settings
 * model, leaves creation to the modal hook and asks for confirmation before it deletes.
 */
import { CorVaneButton } from 'corvane-component';
import type { McpToken } from 'corvane-request-routes';
import {
  useCoreSDK,
  useEnableMcp,
  useFormatTime,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  actionsColumn,
  createAccountPage,
  SettingsDescription,
  SettingsEmpty,
  SettingsHint,
  SettingsPage,
  SettingsTable,
  type SettingsTableColumn,
  SettingsTag,
  SettingsToolbar,
} from '../../frame/index.ts';
import { CopyField } from '../CopyField.tsx';
import { useSettingsModel } from '../modelHooks.ts';
import { formatMcpTokenExpireTime, isMcpTokenExpired } from './mcpTokenExpiry.ts';
import { useAddMcpTokenModal } from './useAddMcpTokenModal.tsx';

function Tokens() {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { message, confirm } = useUserAgent();
  const showError = useShowError();
  const { formatFullTime } = useFormatTime();
  const { value, reload } = useSettingsModel(settingsSDK.getMcpTokenListRM());
  // The placeholder has to stay in the rendered output, since showModal only sets the state from
  // which the dialog is drawn.
  const { showModal, modalPlaceholder } = useAddMcpTokenModal();

  async function remove({ id, comment: name }: McpToken) {
    const { isConfirmed } = await confirm({
      title: t('ai.mcp.token.delete.confirm.title', { name }),
      content: t('ai.mcp.token.delete.confirm.content'),
      okText: t('ai.mcp.token.delete.confirm'),
      isDestructive: true,
    });
    if (!isConfirmed) return;
    const result = await settingsSDK.deleteMcpToken({ id });
    // On failure the error is copied with its traceId cleared, so showError gets the other fields
    // but no trace id, and the result itself stays unchanged.
    if (result.isOk()) void message.success(t('misctext.deleteSuccess'));
    else showError({ ...result.value, traceId: undefined }, 'misctext.deleteFailure');
  }

  const columns: SettingsTableColumn<McpToken>[] = [
    {
      key: 'comment',
      title: t('setting.security.description'),
      render: ({ comment, createTime }) => (
        <>
          {comment}
          <SettingsHint>
            {t('ai.mcp.token.added', { time: formatFullTime(createTime) })}
          </SettingsHint>
        </>
      ),
    },
    {
      key: 'expires',
      title: t('setting.security.expires'),
      width: '42%',
      // Expiry is checked while rendering, so a token that runs out with the page open gets its
      // tag at the next render. A time that can't be parsed is shown as unknown and gets no tag,
      // because comparing NaN gives false.
      render: (token) => (
        <>
          {formatMcpTokenExpireTime({ ...token, t, formatFullTime })}
          {isMcpTokenExpired(token.expireTime) && <SettingsTag>{t('common.expired')}</SettingsTag>}
        </>
      ),
    },
    actionsColumn(t, 130, (token) => (
      <CorVaneButton type="link" danger onClick={() => remove(token)}>
        {t('misctext.delete')}
      </CorVaneButton>
    )),
  ];

  // The create button waits until the model has loaded without an error, because the dialog is
  // given value.url as it stands at the click.
  return (
    <>
      <SettingsDescription>{t('ai.mcp.description')}</SettingsDescription>
      <div style={{ maxWidth: 520, marginBottom: 24 }}>
        <CopyField label={t('ai.mcp.serviceUrl')} value={value.url} />
      </div>
      <SettingsToolbar>
        <CorVaneButton
          type="primary"
          disabled={value.isLoading || Boolean(value.error)}
          onClick={() => showModal(value.url)}
        >
          {t('ai.mcp.token.create')}
        </CorVaneButton>
      </SettingsToolbar>
      <SettingsTable
        aria-label={t('ai.mcp.setting.page.title')}
        rowKey={({ id }) => id}
        dataSource={value.tokens}
        loading={value.isLoading}
        error={value.error}
        reload={reload}
        columns={columns}
        emptyContent={
          <SettingsEmpty title={t('ai.mcp.token.empty')} hint={t('ai.mcp.token.empty.hint')} />
        }
      />
      {modalPlaceholder}
    </>
  );
}

function McpSettingContent(page: AccountPageProps) {
  const { t } = useTranslation();
  // The menu follows the host's account; the chosen one may lack the feature.
  return (
    <SettingsPage
      {...page}
      content={useEnableMcp() ? <Tokens /> : <SettingsEmpty title={t('ai.mcp.unavailable')} />}
    />
  );
}

export const McpSetting = createAccountPage('ai.mcp.setting.page.title', McpSettingContent);
