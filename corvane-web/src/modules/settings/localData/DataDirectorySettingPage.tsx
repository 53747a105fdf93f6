/*
 * Shows where the data is kept and leads the user through moving it. The useDataDirectory hook
 * holds the location, the chosen candidate and the running activity. A candidate opens the
 * confirmation dialog, and only confirming there starts the move. Failures of both steps go
 * through report, which turns an error code into a translated message. Without a data directory
 * service the page has no content.
 */
import { CorVaneButton } from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import type { ParseKeys } from 'i18next';
import {
  type DataDirectoryCandidate,
  isDataDirectoryErrCode,
} from '#common/bridge/dataDirectory.ts';
import { Banner, CorVaneModal } from '#web/components/index.ts';
import { type LocalDataServices, useFeatureSet, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  keysOf,
  SettingsDescription,
  SettingsFormItemV2,
  SettingsLoadError,
  SettingsLoading,
  SettingsPage,
} from '../frame/index.ts';
import { useDataDirectory } from './useDataDirectory.ts';

/**
 * Codes known to the data directory have a text of their own, and any other code falls back to the
 * general failure message. The check also narrows the code, so that the built string is a valid
 * translation key.
 */
const getErrorDescription = (code: string): ParseKeys =>
  isDataDirectoryErrCode(code) ? `desktop.dataDirectory.error.${code}` : 'misctext.operate.fail';

function CandidateDetails({ candidate }: { candidate: DataDirectoryCandidate }) {
  const { t } = useTranslation();
  // Rounds up to whole minutes and shows at least one: 61 seconds gives 2, and 0 seconds gives 1.
  const minutes = Math.max(1, Math.ceil(candidate.estimatedDurationSeconds / 60));
  // The property names are also the last part of the label keys, and their order is the order on
  // screen. The row code leaves out the divider for duration because it comes last, so a fact
  // added after it needs that condition changed.
  const facts = {
    target: candidate.targetPath,
    size: t('setting.dataDirectory.size.value', {
      size: convertFileSizeToDisplayString(candidate.totalBytes),
      count: candidate.fileCount,
    }),
    free: convertFileSizeToDisplayString(candidate.availableBytes),
    duration: t('setting.dataDirectory.duration.value', { count: minutes }),
  };
  return (
    <>
      {keysOf(facts).map((key) => (
        <SettingsFormItemV2
          key={key}
          label={t(`setting.dataDirectory.${key}`)}
          showDivider={key !== 'duration'}
        >
          {facts[key]}
        </SettingsFormItemV2>
      ))}
      <Banner message={t('setting.dataDirectory.restart')} />
    </>
  );
}

function DataDirectorySection({ service }: { service: LocalDataServices['dataDirectory'] }) {
  const { t } = useTranslation();
  const showError = useShowError();
  const directory = useDataDirectory(service);
  const { info, candidate, activity } = directory;

  // Waits for a step and shows an error only if it failed. It needs no catch, because the hook's
  // steps turn a rejected service call into an error result.
  async function report(action: Promise<EitherResult<unknown>>) {
    const result = await action;
    if (result.isOk()) return;
    const { code, reason } = result.value;
    showError({ code, reason }, getErrorDescription(code));
  }

  // No result yet means that the location is still being read. A failed read replaces the whole
  // section, so a move can't be started without a known location.
  if (!info) return <SettingsLoading rows={2} />;
  if (info.isErr()) return <SettingsLoadError error={info.value} reload={directory.reload} />;
  // While moving, the confirm button shows as loading, the cancel button is disabled and onCancel
  // does nothing, so the candidate can't be dropped halfway through.
  const isMoving = activity === 'moving';
  return (
    <>
      <SettingsDescription>{t('setting.dataDirectory.description')}</SettingsDescription>
      <SettingsFormItemV2 label={t('setting.dataDirectory.location')} showDivider={false}>
        <span style={{ padding: '5px 0', userSelect: 'text' }}>{info.value.rootPath}</span>
        <CorVaneButton
          style={{ justifySelf: 'start', marginTop: 8 }}
          loading={activity === 'selecting'}
          onClick={() => report(directory.selectTarget())}
        >
          {t('setting.dataDirectory.change')}
        </CorVaneButton>
      </SettingsFormItemV2>
      {candidate && (
        <CorVaneModal
          open
          titleOption={{ title: t('setting.dataDirectory.confirm.title') }}
          okText={t('setting.dataDirectory.confirm')}
          okButtonProps={{ loading: isMoving }}
          cancelButtonProps={{ disabled: isMoving }}
          onOk={() => report(directory.confirmMigration())}
          onCancel={() => isMoving || directory.dismissCandidate()}
        >
          <CandidateDetails candidate={candidate} />
        </CorVaneModal>
      )}
    </>
  );
}

export function DataDirectorySettingPage() {
  const { t } = useTranslation();
  const service = useFeatureSet().localData?.dataDirectory;
  return (
    <SettingsPage
      title={t('setting.local.data')}
      content={service && <DataDirectorySection service={service} />}
    />
  );
}
