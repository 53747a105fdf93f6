import { MessageContentWithAction, useReactiveValue } from 'corvane-component';
import type { BatchTask } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { type COTaskValue, ProgressBar } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getHandledCount } from './handledCount.ts';

const Box = styled.div`
  display: inline-block;
  width: 320px;
  vertical-align: top;
  text-align: start;
`;

const Status = styled.span`
  flex: 1;
  overflow-wrap: anywhere;
  font-variant-numeric: tabular-nums;
`;

export interface TaskProgressProps {
  title: string;
  task: BatchTask;
  getStatusText: (value: COTaskValue) => string;
  getProgressPercent: (value: COTaskValue) => number;
  onCancel: () => void;
}

/** The content of a toast that shows how far a task is. */
export function TaskProgress(props: TaskProgressProps) {
  const { title, task, getStatusText, getProgressPercent, onCancel } = props;
  const { t } = useTranslation();
  const { value } = useReactiveValue(task);
  const content = (
    <Status>
      {getStatusText(value)} <span aria-hidden>{getHandledCount(value)}</span>
    </Status>
  );
  return (
    <Box>
      <MessageContentWithAction
        style={{ display: 'flex', marginBottom: 4 }}
        content={content}
        action={{ title: t('misctext.cancel'), onClick: onCancel }}
      />
      <ProgressBar label={title} percent={getProgressPercent(value)} />
    </Box>
  );
}
