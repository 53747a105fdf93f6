import { Progress } from 'antd';
import { CorVaneButton } from 'corvane-component';
import type { ParseKeys } from 'i18next';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsBlockTitleV2,
  SettingsField,
  SettingsHint,
  SettingsInput,
  SettingsStatusText,
  type StatusType,
} from '../frame/index.ts';

const statuses: Record<string, [StatusType, ParseKeys] | undefined> = {
  COMPLETED: ['success', 'admin.migration.done'],
  INPROGRESS: ['normal', 'admin.migration.inProgress'],
  PAUSED: ['warning', 'admin.migration.paused'],
  WAIT_FOR_PASSWORD: ['warning', 'admin.migration.unstarted'],
  AUTH_FAILED: ['error', 'admin.migration.authFailed'],
};

export function MigrationStatusTag({
  statusCode,
  onReauthTask,
}: {
  statusCode: string;
  onReauthTask?: () => void;
}) {
  const { t } = useTranslation();
  const [statusType, titleKey] = statuses[statusCode] ?? ['error', 'admin.migration.failed'];
  return (
    <span>
      <SettingsStatusText $type={statusType}>{t(titleKey)}</SettingsStatusText>{' '}
      {statusCode === 'AUTH_FAILED' && onReauthTask && (
        <CorVaneButton type="link" size="small" onClick={onReauthTask}>
          {t('admin.migration.reAuth')}
        </CorVaneButton>
      )}
    </span>
  );
}

export function MigrationProgress({ finished, total }: { finished: number; total: number }) {
  const { t } = useTranslation();
  const text = t('settings.migration.progress', { finished, total });
  return (
    <div style={{ maxWidth: 320 }}>
      <Progress
        aria-label={text}
        size="small"
        showInfo={false}
        percent={total ? (finished / total) * 100 : 0}
      />
      <SettingsHint>{text}</SettingsHint>
    </div>
  );
}

const Tips = styled.ul`
  max-width: 680px;
  margin: 0;
  padding-inline-start: 20px;
  color: ${({ theme }) => theme.colorTextSecondary};
  line-height: 24px;
`;

export function MigrateTips() {
  const { t } = useTranslation();
  return (
    <>
      <SettingsBlockTitleV2>{t('settings.migration.notice.title')}</SettingsBlockTitleV2>
      <Tips>
        {(['first', 'second', 'third', 'forth'] as const).map((tip) => (
          <li key={tip}>{t(`settings.migration.notice.${tip}`)}</li>
        ))}
      </Tips>
    </>
  );
}

/** How to sign in to the old mailbox. */
export type SourceLogin = { sourceAccount: string; sourceUserName: string; sourcePassword: string };

export const emptyLogin: SourceLogin = {
  sourceAccount: '',
  sourceUserName: '',
  sourcePassword: '',
};

export function SourceLoginFields({
  value,
  onChange,
  isAccountFixed,
}: {
  value: SourceLogin;
  onChange: (login: SourceLogin) => void;
  isAccountFixed?: boolean;
}) {
  const { t } = useTranslation();
  return (['sourceAccount', 'sourceUserName', 'sourcePassword'] as const).map((key) => {
    const isFixed = isAccountFixed && key === 'sourceAccount';
    return (
      <SettingsField key={key} label={t(`settings.migration.${key}`)}>
        <SettingsInput
          type={key === 'sourcePassword' ? 'password' : 'text'}
          readOnly={isFixed}
          variant={isFixed ? 'filled' : 'outlined'}
          value={value[key]}
          onChange={({ target }) => onChange({ ...value, [key]: target.value })}
        />
      </SettingsField>
    );
  });
}

export const LoginForm = styled.form`
  max-width: 400px;
`;
