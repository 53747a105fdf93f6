/*
 * Builds the attach button's menu from permissions and features, and shows hints in a popover
 * beside it. The menu has up to three parts in a fixed order: the entries made here, the page's
 * extra entries, and a disabled note with the size limit. A click comes back as a key, which is
 * looked up among the entries to run its action. The parent opens and closes the popover through
 * the ref, while chosen files go straight to the composer.
 */
import { AppendixLOutlinedIcon, CorVaneTooltip, LazyDropdown } from 'corvane-component';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { type ReactNode, type Ref, useImperativeHandle } from 'react';
import { CorVaneButton, Popover } from '#web/components/index.ts';
import { useAttachmentUploadPermissions, useLocalAttachmentPicker } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type AttachmentTarget, attachFiles } from './AttachmentTarget.ts';
import { appendDropdownEntrySection, useAttachmentSizeLimit, useEntryLabels } from './entryMenu.ts';
import { useDriveFileAction } from './useDriveFileAction.ts';
import { useEntryPopover } from './useEntryPopover.ts';

export interface ComposeAttachmentEntryHandle {
  openAddOriginMailAttachmentsPopover(content: ReactNode): void;
  closeAddOriginMailAttachmentsPopover(): void;
  openCompactModePopover(content: ReactNode): void;
  closeCompactModePopover(): void;
}

export interface AttachmentMenuEntry {
  key: string;
  label: ReactNode;
  disabled?: boolean;
  onClick: () => void;
}

export interface ComposeAttachmentEntryProps {
  ref?: Ref<ComposeAttachmentEntryHandle>;
  composer: AttachmentTarget;
  /** Shows only an icon. */
  compact?: boolean;
  disabled?: boolean;
  /** False for an encrypted mail: anybody who has the link of a file can open it. */
  allowsLinks?: boolean;
  /** The page's own section of the menu. */
  extraEntries: readonly AttachmentMenuEntry[];
  /** Present while the replied mail's attachments can be added. Not shown in compact mode. */
  onAddOriginMailAttachments?: () => void;
}

/** The "Attach" button and its menu, a 32 px text button in the page's action bar. */
export function ComposeAttachmentEntry(props: ComposeAttachmentEntryProps) {
  const { ref, composer, compact, disabled, extraEntries, onAddOriginMailAttachments } = props;
  const { allowsLinks = true } = props;
  const { t } = useTranslation();
  const { normalAttachmentUploadPermission, bigAttachmentUploadPermission } =
    useAttachmentUploadPermissions();
  const picker = useLocalAttachmentPicker();
  // Both values use the same three outcomes further down: 'feature-disabled' removes the entry,
  // 'allowed' enables it, and anything else shows it disabled.
  const permissions = {
    // As the only entry, it also takes the files that are uploaded as large ones.
    normal:
      bigAttachmentUploadPermission === 'feature-disabled'
        ? picker.permission
        : normalAttachmentUploadPermission,
    big: bigAttachmentUploadPermission,
  };
  const { addAttachmentLabel, addBigAttachmentLabel } = useEntryLabels();
  const { addDriveFiles, ctxHolder } = useDriveFileAction(composer);
  const sizeLimit = useAttachmentSizeLimit(allowsLinks);
  // A page is either compact or not, so one popover serves both hints.
  const hint = useEntryPopover();
  // There is no dependency list, so the handle is rebuilt on each render and carries the current
  // functions of the hint.
  useImperativeHandle(ref, () => ({
    openAddOriginMailAttachmentsPopover: hint.open,
    closeAddOriginMailAttachmentsPopover: hint.close,
    openCompactModePopover: hint.open,
    closeCompactModePopover: hint.close,
  }));

  // Returns an array of no or one entry, so that callers can spread it without a check. The key
  // doubles as the upload choice: 'big' forces a large attachment, 'normal' does not.
  function getLocalEntry(key: 'normal' | 'big', label: string): AttachmentMenuEntry[] {
    const permission = permissions[key];
    if (permission === 'feature-disabled') return [];
    const onClick = () => attachFiles(composer, { forceAsBigAttachment: key === 'big' });
    // Only this denial has a reason to show. Other refusals disable the entry without a tooltip
    // text.
    const isDenied = permission === 'denied-by-conditional-access';
    const labelWithReason = (
      <CorVaneTooltip title={isDenied && t('iam.operation.denied.tooltip')} placement="right">
        <div>{label}</div>
      </CorVaneTooltip>
    );
    return [{ key, label: labelWithReason, disabled: permission !== 'allowed', onClick }];
  }

  const entries = getLocalEntry('normal', addAttachmentLabel);
  // Large files and drive files reach the recipient as links, so both entries go when links are
  // not allowed.
  if (allowsLinks) {
    entries.push(...getLocalEntry('big', addBigAttachmentLabel));
    const label = t('compose.label.attach.add.drive');
    if (addDriveFiles) entries.push({ key: 'drive', label, onClick: addDriveFiles });
  }
  const ownItems = appendDropdownEntrySection([], entries);
  // A size limit of undefined or 0 gives a falsy value here, and the menu then has no note.
  const limit = sizeLimit && convertFileSizeToDisplayString(sizeLimit);
  const limitNote = limit
    ? [{ key: 'limit', label: t('compose.label.attach.limit', { limit }), disabled: true }]
    : [];
  const items = appendDropdownEntrySection(
    appendDropdownEntrySection(ownItems, extraEntries),
    limitNote,
  );
  // The search covers the page's entries too, and the first match wins. An extra entry must
  // therefore not use 'normal', 'big' or 'drive' as its key, or the entry made here would run in
  // its place. The limit note has no action and is not searched.
  const run = ({ key }: { key: string }) =>
    [...entries, ...extraEntries].find((entry) => entry.key === key)?.onClick();

  // The empty trigger list leaves the popover to the hint's state: neither hovering nor clicking
  // the button opens it.
  return (
    <>
      <Popover open={hint.isOpen} content={hint.content} trigger={[]} placement="bottomLeft">
        <span style={{ display: 'inline-flex' }}>
          <LazyDropdown disabled={disabled} menu={() => ({ items, onClick: run })}>
            <CorVaneButton
              type="text"
              disabled={disabled}
              aria-label={t('compose.label.attach')}
              icon={<AppendixLOutlinedIcon size={16} />}
            >
              {compact ? undefined : t('compose.label.attach')}
            </CorVaneButton>
          </LazyDropdown>
          {onAddOriginMailAttachments && !compact && (
            <CorVaneButton type="link" disabled={disabled} onClick={onAddOriginMailAttachments}>
              {t('compose.label.attach.add.origin')}
            </CorVaneButton>
          )}
        </span>
      </Popover>
      {ctxHolder}
    </>
  );
}
