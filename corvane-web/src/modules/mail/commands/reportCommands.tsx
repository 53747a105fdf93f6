import type { MailReportType } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { styled } from 'styled-components';
import { failed, useCoreSDK, useIsMyAddress } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { canChange, getSenderCandidates } from './actionTarget.ts';
import type { MenuAction, TargetCommandInput } from './menuAction.ts';
import { useConfirmWithOption } from './useConfirmWithOption.tsx';
import { useMailOperation } from './useMailOperation.tsx';

const AddressList = styled.ul`
  max-height: 132px;
  margin: 0;
  padding: 8px 12px;
  overflow-y: auto;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorOverlayHover};
  list-style: none;
`;

const unreportableFolderIds: readonly (string | undefined)[] = [
  SystemFolderIds.draft,
  SystemFolderIds.sentitems,
  SystemFolderIds.spam,
];

export type ReportConfirmation =
  { canceled: true } | { canceled: false; shouldAddToBlacklist: boolean };

export function useConfirmReportMail({ reportType }: { reportType: MailReportType }) {
  const { t } = useTranslation();
  const confirm = useConfirmWithOption();

  return async (report: {
    addToBlacklistAddresses: readonly string[];
    reportCount: number;
  }): Promise<ReportConfirmation> => {
    const addresses = [...new Set(report.addToBlacklistAddresses)];
    const hasAddresses = addresses.length > 0;
    const form = (count: number) => (count > 1 ? 'other' : 'one');
    const { isConfirmed, isOptionTicked } = await confirm({
      title: t(`mail.dialog.report.${reportType}.title`),
      content: (
        <>
          <div>{t(`mail.dialog.report.${reportType}.desc.${form(report.reportCount)}`)}</div>
          {hasAddresses && (
            <AddressList>
              {addresses.map((address) => (
                <li key={address}>{address}</li>
              ))}
            </AddressList>
          )}
        </>
      ),
      optionLabel: hasAddresses
        ? t(`mail.dialog.report.spam.blacklist.${form(addresses.length)}`)
        : undefined,
    });
    return isConfirmed
      ? { canceled: false, shouldAddToBlacklist: isOptionTicked }
      : { canceled: true };
  };
}

export function useReportMailAction(
  { target, trait }: TargetCommandInput,
  reportType: MailReportType,
): MenuAction {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const isMyAddress = useIsMyAddress();
  const confirmReport = useConfirmReportMail({ reportType });
  const { run, contextHolder } = useMailOperation(target);
  const title = t(`mail.dialog.report.${reportType}.title`);
  if (!canChange(target, trait) || unreportableFolderIds.includes(trait.folderId)) {
    return { title, contextHolder };
  }

  async function action() {
    // A conversation also holds the user's own replies, and spam often fakes the user's address.
    const senders = getSenderCandidates(target).addToBlacklistAddresses.filter(
      (address) => !isMyAddress?.(address),
    );
    const confirmation = await confirmReport({
      addToBlacklistAddresses: senders,
      reportCount: target.queryParams ? Number.POSITIVE_INFINITY : target.ids.length,
    });
    if (confirmation.canceled) return failed;
    const addToBlacklistAddresses = confirmation.shouldAddToBlacklist ? [...new Set(senders)] : [];
    return run({
      title,
      relocation: { fromFolderId: trait.folderId, toFolderId: SystemFolderIds.spam },
      apply: (slice) => mailSDK.reportMail({ ...slice, reportType, addToBlacklistAddresses }),
      successText: t('mail.report.success'),
      failureKey: 'mail.report.failed',
    });
  }
  return { title, action, contextHolder };
}
