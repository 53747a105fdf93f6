import { CloseIcon, CorVaneTooltip, IconButton } from 'corvane-component';
import { MailNavType } from 'corvane-interface';
import { Virtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PickerHint, PickerLabel, pickerRowCss } from '../pickerParts.ts';
import { useNavTitle } from '../useNavTitle.ts';
import { MailFolderSelect } from './MailFolderSelect.tsx';

const boxHeight = 280;

const Boxes = styled.div`
  display: grid;
  grid-template-columns: repeat(2, minmax(0, 1fr));
  gap: 8px 12px;
`;

const Box = styled.div`
  height: ${boxHeight}px;
  border: 1px solid ${({ theme }) => theme.colorBorderPrimary};
  border-radius: ${({ theme }) => theme.radiusPrimary};
`;

const Item = styled.div`
  ${pickerRowCss}
  gap: 8px;
  padding: 0 8px;
`;

export interface MailFolderSelectWithBoxesProps {
  value?: readonly string[];
  onChange?: (folderIds: string[]) => void;
  showTitle?: boolean;
  enableSystemFolder?: boolean;
  enablePopFolder?: boolean;
}

/** Picks several folders, and lists the chosen ones beside the options. */
export function MailFolderSelectWithBoxes(props: MailFolderSelectWithBoxesProps) {
  const { value = [], onChange, showTitle, ...kinds } = props;
  const { t } = useTranslation();
  return (
    <Boxes>
      {showTitle && (
        <>
          <div>{t('mail.folder.select')}</div>
          <div>{t('mail.folder.select.chosen')}</div>
        </>
      )}
      <Box>
        <MailFolderSelect
          {...kinds}
          showFolderIcon
          disableCreateFolder
          style={{ width: '100%', height: '100%', maxHeight: 'none' }}
          onSelect={(id) => {
            if (typeof id === 'string' && !value.includes(id)) onChange?.([...value, id]);
          }}
        />
      </Box>
      <ResultBox
        selectedFolders={value}
        onFolderRemove={(removed) => onChange?.(value.filter((id) => id !== removed))}
      />
    </Boxes>
  );
}

function ResultBox(props: {
  selectedFolders: readonly string[];
  onFolderRemove: (folderId: string) => void;
}) {
  const { t } = useTranslation();
  return (
    <Box role="group" aria-label={t('mail.folder.select.chosen')} style={{ padding: 4 }}>
      {props.selectedFolders.length === 0 ? (
        <PickerHint>{t('mail.folder.select.noneChosen')}</PickerHint>
      ) : (
        <Virtuoso
          data={props.selectedFolders}
          computeItemKey={(_, id) => id}
          itemContent={(_, id) => <FolderItem folderId={id} onRemove={props.onFolderRemove} />}
        />
      )}
    </Box>
  );
}

function FolderItem({ folderId, onRemove }: { folderId: string; onRemove: (id: string) => void }) {
  const { t } = useTranslation();
  const { navTitle } = useNavTitle({ navType: MailNavType.Folder, navId: folderId });
  const title = navTitle || t('misctext.unknown');
  return (
    <Item>
      <CorVaneTooltip title={title} mouseLeaveDelay={0}>
        <PickerLabel>{title}</PickerLabel>
      </CorVaneTooltip>
      <IconButton
        size={18}
        title={t('misctext.remove')}
        aria-description={title}
        icon={<CloseIcon size={12} />}
        onClick={() => onRemove(folderId)}
      />
    </Item>
  );
}
