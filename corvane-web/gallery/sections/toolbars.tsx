import {
  AttachmentIcon,
  DeleteIcon,
  ForwardIcon,
  FullReplyIcon,
  MarkIcon,
  PrintIcon,
  ReplyIcon,
  TagIcon,
} from 'corvane-component';
import { styled } from 'styled-components';
import { RibbonMenu, type RibbonMenuGroup } from '#web/components/index.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Toolbars';

const nothing = () => undefined;

const groups: RibbonMenuGroup[] = [
  {
    key: 'answer',
    items: [
      { key: 'reply', title: 'Reply', icon: <ReplyIcon size={16} />, onClick: nothing },
      { key: 'reply-all', title: 'Reply all', icon: <FullReplyIcon size={16} />, onClick: nothing },
      { key: 'forward', title: 'Forward', icon: <ForwardIcon size={16} />, onClick: nothing },
    ],
  },
  {
    key: 'sort',
    items: [
      { key: 'tag', title: 'Tag', icon: <TagIcon size={16} />, onClick: nothing },
      { key: 'flag', title: 'Follow up', icon: <MarkIcon size={16} />, onClick: nothing },
      { key: 'delete', title: 'Delete', icon: <DeleteIcon size={16} />, onClick: nothing },
    ],
  },
  {
    key: 'other',
    items: [
      { key: 'print', title: 'Print', icon: <PrintIcon size={16} />, onClick: nothing },
      {
        key: 'save',
        title: 'Save attachments',
        icon: <AttachmentIcon size={16} />,
        onClick: nothing,
        disabledTooltip: 'Your organisation does not allow downloads.',
      },
    ],
  },
];

const Resized = styled.div`
  box-sizing: border-box;
  width: 800px;
  max-width: 100%;
  padding: 8px;
  border: 1px dashed ${({ theme }) => theme.colorBorderPrimary};
  overflow: hidden;
  resize: horizontal;
`;

export function Section() {
  return (
    <Specimens title="Ribbon menu">
      <Specimen label="narrow the window, or drag the corner">
        <Resized>
          <RibbonMenu groups={groups} />
        </Resized>
      </Specimen>
      <Specimen label="icons only">
        <Resized style={{ width: 320 }}>
          <RibbonMenu groups={groups} />
        </Resized>
      </Specimen>
      <Specimen label="narrower than its icons">
        <Resized style={{ width: 160 }}>
          <RibbonMenu groups={groups} />
        </Resized>
      </Specimen>
    </Specimens>
  );
}
