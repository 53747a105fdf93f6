/*
 * Renders one row of the import list: the file's name, and its status as an icon with text. The
 * status picks both from the two maps below, and an error, if there is one, adds details in a
 * tooltip.
 */
import {
  CalendarTimeIcon,
  CheckCircleIcon,
  CloseCircleIcon,
  DisableIcon,
  LazyTooltipText,
  textEllipsisCss,
  UploadOneLOutlinedIcon,
} from 'corvane-component';
import { memo } from 'react';
import { styled } from 'styled-components';
import { ErrorMessage } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { FileImportStatus } from './importFilesTask.ts';

const importStatusIconMap = {
  waiting: CalendarTimeIcon,
  importing: UploadOneLOutlinedIcon,
  success: CheckCircleIcon,
  failed: CloseCircleIcon,
  canceled: DisableIcon,
};

/**
 * Needs the same keys as the icon map. The const assertion keeps the literal key types instead of
 * widening them to string.
 */
const importStatusTranslateKeyMap = {
  waiting: 'mail.import.eml.status.waiting',
  importing: 'mail.import.eml.status.importing',
  success: 'mail.import.eml.status.success',
  failed: 'mail.import.eml.status.failed',
  canceled: 'mail.import.eml.status.canceled',
} as const;

const Row = styled.li`
  display: flex;
  align-items: center;
  gap: 16px;
  height: 32px;
  padding: 0 12px;
`;

const Name = styled.span`
  ${textEllipsisCss}
  flex: 1;
`;

/**
 * Doesn't shrink, so a long name is cut off before the status is.
 */
const State = styled(LazyTooltipText)`
  display: flex;
  flex: none;
  align-items: center;
  gap: 4px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};

  &[data-status='failed'] {
    color: ${({ theme }) => theme.colorTextError};
  }

  &[data-status='success'] svg {
    color: ${({ theme }) => theme.colorSuccess};
  }
`;

/**
 * The parent spreads each entry into separate props, so memo compares name, status and error one
 * by one and skips rows whose values haven't changed.
 */
export const FileListItem = memo(function FileListItem({ name, status, error }: FileImportStatus) {
  const { t } = useTranslation();
  const Icon = importStatusIconMap[status];
  // Stays undefined without an error. An empty message also falls back to the general text, which
  // ?? wouldn't do.
  const statusTip = error && (
    <ErrorMessage
      code={error.code}
      traceId={error.traceId}
      message={error.message || t('mail.import.eml.file.failed')}
      t={t}
    />
  );
  return (
    <Row>
      <Name title={name}>{name}</Name>
      <State data-status={status} renderTitle={() => statusTip}>
        <Icon size={16} />
        {t(importStatusTranslateKeyMap[status])}
      </State>
    </Row>
  );
});
