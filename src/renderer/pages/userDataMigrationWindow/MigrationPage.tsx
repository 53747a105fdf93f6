import { Progress } from 'antd';
import { CorVaneButton } from 'corvane-component';
import { GlobalErrCode } from 'corvane-err-utils';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { useEffect, useState } from 'react';
import { styled } from 'styled-components';
import { isDataDirectoryErrCode } from '#common/bridge/dataDirectory.ts';
import type { UserDataMigrationState } from '#common/bridge/userDataMigration.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../../norvo.ts';
import { FieldError } from '../shared/FieldError.tsx';
import { Hint } from '../shared/LoginFrame.tsx';

const Page = styled.main`
  display: flex;
  flex-direction: column;
  box-sizing: border-box;
  height: 100vh;
  padding: 20px 24px;
  background: ${({ theme }) => theme.colorBackgroundDefault};

  h1 {
    margin: 0 0 4px;
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }

  .ant-progress {
    margin: 16px 0 4px;
    line-height: 1;
  }
`;

const Footer = styled.footer`
  display: flex;
  justify-content: flex-end;
  margin-top: auto;
`;

const Amount = styled(Hint)`
  font-variant-numeric: tabular-nums;
`;

/** Shows how far a move of the application's data has come, and lets the user cancel it. */
export function MigrationPage() {
  const { t } = useTranslation();
  const [state, setState] = useState<UserDataMigrationState>({ step: 'preparing' });

  useEffect(() => {
    const stop = norvo.userDataMigration.on('stateChanged', (_event, next) => setState(next));
    void norvo.userDataMigration.getState().then(setState);
    return stop;
  }, []);

  if (state.step === 'failed') {
    const { code } = state;
    const known = isDataDirectoryErrCode(code)
      ? code
      : GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_FILE_SYSTEM_OPERATION_FAILED;
    return (
      <Page>
        <h1>{t('desktop.dataDirectory.move.failed')}</h1>
        <Hint>{t('desktop.dataDirectory.move.failed.hint')}</Hint>
        <FieldError message={t(`desktop.dataDirectory.error.${known}`)} code={code} />
        <Footer>
          <CorVaneButton type="primary" autoFocus onClick={() => norvo.userDataMigration.leave()}>
            {t('desktop.dataDirectory.move.open')}
          </CorVaneButton>
        </Footer>
      </Page>
    );
  }

  const isLeaving = state.step === 'leaving';
  const title = t(`desktop.dataDirectory.move.${state.step}`);
  return (
    <Page>
      <h1 role="status">{title}</h1>
      <Hint>{t('desktop.dataDirectory.move.hint')}</Hint>
      <Progress percent={getPercent(state)} showInfo={false} aria-label={title} />
      <Amount>
        {'totalBytes' in state &&
          t('desktop.dataDirectory.move.amount', {
            done: convertFileSizeToDisplayString(state.processedBytes),
            total: convertFileSizeToDisplayString(state.totalBytes),
          })}
      </Amount>
      <Footer>
        <CorVaneButton disabled={isLeaving} onClick={() => norvo.userDataMigration.leave()}>
          {t('misctext.cancel')}
        </CorVaneButton>
      </Footer>
    </Page>
  );
}

/** Checking takes about as long as copying: each has half of the bar. */
function getPercent(state: UserDataMigrationState): number {
  if (!('totalBytes' in state)) return 0;
  const done = state.processedBytes / Math.max(1, state.totalBytes);
  return (state.step === 'verifying' ? 1 + done : done) * 50;
}
