/*
 * Lets the user tick which files to import before anything starts. The selection belongs to the
 * parent: ticking reports the new ids through onSelected, and they come back as selectedFileIds.
 */
import { CorVaneButton, CorVaneCheckboxGroup, textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DialogButtons } from '../shared/DialogButtons.ts';

const Intro = styled.div`
  margin-bottom: 8px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

/**
 * The list scrolls by itself so that the buttons stay in view. The negative margin and equal
 * padding leave 4px at the sides that scrolling would otherwise clip, without shifting the
 * content.
 */
const Files = styled(CorVaneCheckboxGroup<string>)`
  display: block;
  max-height: min(320px, 50vh);
  margin: 0 -4px;
  padding: 0 4px;
  overflow-y: auto;

  > label {
    display: flex;
    height: 32px;
  }

  > label > span {
    ${textEllipsisCss}
  }
`;

export interface EmlFileSelectListProps {
  fileList: readonly { id: string; name: string }[];
  selectedFileIds: readonly string[];
  onSelected: (fileIds: string[]) => void;
  onOk: () => void;
  onCancel: () => void;
}

export function EmlFileSelectList(props: EmlFileSelectListProps) {
  const { fileList, selectedFileIds, onSelected, onOk, onCancel } = props;
  const { t } = useTranslation();
  // Files are told apart by id, so two with the same name can be ticked separately. OK is disabled
  // while nothing is ticked.
  return (
    <>
      <Intro>{t('mail.import.eml.file.items.to.import')}</Intro>
      <Files
        options={fileList.map(({ id, name }) => ({
          value: id,
          label: <span title={name}>{name}</span>,
        }))}
        value={selectedFileIds}
        onChange={onSelected}
      />
      <DialogButtons>
        <CorVaneButton onClick={onCancel}>{t('misctext.cancel')}</CorVaneButton>
        <CorVaneButton type="primary" disabled={selectedFileIds.length === 0} onClick={onOk}>
          {t('misctext.ok')}
        </CorVaneButton>
      </DialogButtons>
    </>
  );
}
