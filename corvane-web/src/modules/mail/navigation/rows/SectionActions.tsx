import { AddIcon } from 'corvane-component';
import { useTranslation } from 'react-i18next';
import type { TreeSection } from '../model/treeNode.ts';
import { RowButton } from './rowParts.ts';

export function SectionActions({
  section,
  isTabStop,
  onCreateFolder,
}: {
  section: TreeSection;
  /** Tab reaches the button from its own section's row only. */
  isTabStop: boolean;
  onCreateFolder: () => void;
}) {
  const { t } = useTranslation();
  if (section !== 'folder') return null;
  const title = t('mail.nav.create.folder');
  return (
    <RowButton title={title} tabIndex={isTabStop ? 0 : -1} onClick={onCreateFolder}>
      <AddIcon size={14} />
    </RowButton>
  );
}
