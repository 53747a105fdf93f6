import { Progress } from 'antd';
import { CorVaneButton, refuseFirstClicks } from 'corvane-component';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { useLayoutEffect, useRef } from 'react';
import { styled } from 'styled-components';
import type { UpdaterSnapshot } from '#common/bridge/updater.ts';
import { BrandMark } from '#web/components/BrandMark.tsx';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../../norvo.ts';
import { DialogFooter, DialogFrame } from '../shared/DialogFrame.tsx';
import { Hint } from '../shared/LoginFrame.tsx';
import { useUpdaterSnapshot } from './useUpdaterSnapshot.ts';

const Status = styled.div`
  display: grid;
  grid-template-columns: auto minmax(0, 1fr);
  gap: 12px;
  align-items: center;
  height: 48px;
  margin-top: 4px;
  font-variant-numeric: tabular-nums;

  .ant-progress {
    line-height: 1;
  }
`;

const close = () => norvo.currentWindow.close();
const actions = {
  close,
  later: () => norvo.updater.remindMeLaterAsync().then(close),
  cancel: () => norvo.updater.cancel().then(close),
  download: () => norvo.updater.downloadUpdate(),
  install: () => norvo.updater.quitAndInstallAsync(),
  retry: () => norvo.appMenu.activate('checkForUpdate'),
};

type Action = keyof typeof actions;

/** The buttons of each step, the primary one second. */
const steps = {
  checking: ['close'],
  upToDate: ['close'],
  available: ['later', 'download'],
  downloading: ['cancel'],
  downloaded: ['later', 'install'],
  damaged: ['close', 'retry'],
  diskFull: ['close', 'retry'],
  failed: ['close', 'retry'],
  idle: ['close', 'retry'],
} as const satisfies Record<string, readonly Action[]>;

const failureSteps: Partial<Record<string, 'damaged' | 'diskFull'>> = {
  ERR_CHECKSUM_MISMATCH: 'damaged',
  ERR_UPDATER_INVALID_SIGNATURE: 'damaged',
  ERR_UPDATER_INVALID_PACKAGE: 'damaged',
  ENOSPC: 'diskFull',
};

function getStep({ state, activity }: UpdaterSnapshot): keyof typeof steps {
  if (state === 'Downloading') return 'downloading';
  if (activity?.type === 'failed') return failureSteps[activity.code] ?? 'failed';
  if (activity) return activity.type;
  if (state === 'UpdateAvailable') return 'available';
  return state === 'Downloaded' ? 'downloaded' : 'idle';
}

/** Shows how a check or a download of an update goes, and what the user can do next. */
export function UpdaterPage() {
  const { t } = useTranslation();
  const snapshot = useUpdaterSnapshot();
  const buttons = useRef<HTMLElement>(null);
  const step = snapshot && getStep(snapshot);
  useLayoutEffect(() => {
    // A download can end just before a click on "Cancel", whose place "Restart now" takes.
    if (step && buttons.current) return refuseFirstClicks(buttons.current);
  }, [step]);
  if (!snapshot || !step) return null;
  const { activity, currentVersion, latestVersion } = snapshot;
  const progress = activity?.type === 'downloading' ? activity.progress : undefined;
  const code = activity?.type === 'failed' ? activity.code : '';
  const title = t(`desktop.updater.${step}`, { latestVersion });

  return (
    <DialogFrame title={title}>
      <Status>
        <BrandMark size={40} />
        <div>
          {step === 'downloading' && (
            <Progress percent={progress?.percent ?? 0} showInfo={false} aria-label={title} />
          )}
          <Hint>
            {progress
              ? t('desktop.updater.amount', {
                  done: convertFileSizeToDisplayString(progress.transferred),
                  total: convertFileSizeToDisplayString(progress.total),
                })
              : t(`desktop.updater.${step}.hint`, { currentVersion, code })}
          </Hint>
        </div>
      </Status>
      <DialogFooter ref={buttons}>
        {steps[step].map((action, index) => (
          <CorVaneButton
            key={action}
            type={index === 1 ? 'primary' : 'default'}
            // A download can be cancelled once it has reported progress.
            disabled={action === 'cancel' && !progress}
            onClick={actions[action]}
          >
            {t(`desktop.updater.action.${action}`)}
          </CorVaneButton>
        ))}
      </DialogFooter>
    </DialogFrame>
  );
}
