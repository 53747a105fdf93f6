import { styled } from 'styled-components';
import { MailReadToggleButton, MailToolbarCell } from './toolbarParts.tsx';
import { type MailToolbarItemProps, useMailToolbarNodes } from './useMailToolbarNodes.tsx';

const Container = styled.div`
  display: inline-flex;
  align-items: center;
  gap: 2px;
`;

export function MailHoverToolbar({
  className,
  ...item
}: MailToolbarItemProps & { className?: string }) {
  const nodes = useMailToolbarNodes(item, true);
  const { id, type, isRead, folderId, tagList } = item;
  return (
    <Container
      className={className}
      data-testid="mail-hover-toolbar"
      onClick={nodes.handleContainerClick}
      onDoubleClick={nodes.handleContainerClick}
      onMouseEnter={nodes.handleMouseEnter}
    >
      {nodes.markImportantTriggerNode}
      <MailToolbarCell>
        <MailReadToggleButton
          id={id}
          type={type}
          isRead={isRead}
          folderId={folderId}
          tagList={tagList}
        />
      </MailToolbarCell>
      {nodes.changeTagNode}
      {nodes.markMatterTriggerNode}
    </Container>
  );
}
