import { Progress } from 'antd';
import { CorVaneButton, useReactiveValue } from 'corvane-component';
import type { BatchTask } from 'corvane-core-sdk';
import { useEffect, useEffectEvent } from 'react';
import { styled } from 'styled-components';
import { type COTaskValue, CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DialogButtons } from '../shared/DialogButtons.ts';
import { EventShield } from '../shared/EventShield.tsx';
import { getHandledCount } from './handledCount.ts';

const Status = styled.div`
  display: flex;
  justify-content: space-between;
  gap: 12px;
  margin-bottom: 4px;
  color: ${({ theme }) => theme.colorTextSecondary};
  overflow-wrap: anywhere;

  &[role='alert'] {
    color: ${({ theme }) => theme.colorTextError};
  }
`;

const Count = styled.span`
  flex: none;
  font-variant-numeric: tabular-nums;
`;

export interface TaskProgressModalProps {
  title: string;
  task: BatchTask;
  getStatusText: (value: COTaskValue) => string;
  getProgressPercent: (value: COTaskValue) => number;
  onCancel: () => void;
  onFinish: () => void;
}

/** Shows how far a task is. A failed task can go on from where it stopped. */
export function TaskProgressModal(props: TaskProgressModalProps) {
  const { title, task, getStatusText, getProgressPercent, onCancel, onFinish } = props;
  const { t } = useTranslation();
  const { value } = useReactiveValue(task);
  const hasFailed = value.taskStatus === 'Failed';
  const isDone = value.taskStatus === 'Done';
  const finish = useEffectEvent(onFinish);
  useEffect(() => {
    if (isDone) finish();
  }, [isDone]);

  function cancel() {
    task.cancel();
    onCancel();
  }

  if (isDone) return null;
  return (
    <EventShield>
      <CorVaneModal open hideFooter size={420} titleOption={{ title }} onCancel={cancel}>
        <Status role={hasFailed ? 'alert' : 'status'}>
          {getStatusText(value)}
          <Count aria-hidden>{getHandledCount(value)}</Count>
        </Status>
        <Progress
          aria-label={title}
          percent={getProgressPercent(value)}
          status={hasFailed ? 'exception' : 'normal'}
        />
        <DialogButtons>
          <CorVaneButton onClick={cancel}>{t('misctext.cancel')}</CorVaneButton>
          {hasFailed && (
            <CorVaneButton type="primary" onClick={() => task.retry()}>
              {t('misctext.retry')}
            </CorVaneButton>
          )}
        </DialogButtons>
      </CorVaneModal>
    </EventShield>
  );
}
