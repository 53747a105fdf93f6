import { Dropdown, SmallDownArrowLOutlinedIcon } from 'corvane-component';
import { type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import { ToolbarButton } from '#web/modules/editor/index.ts';
import { ToolLabel } from '#web/service/assistant/index.ts';
import { autoLogTarget } from '#web/service/tracking/index.ts';
import type { AiTool } from './useAiWritingTools.tsx';

const listStyle = { minWidth: 120, maxHeight: 240, overflowY: 'auto' } as const;

const tracked = autoLogTarget({ itemKey: 'ai-toolbar-button', exp: true });

const Row = styled.div`
  display: flex;
  flex-wrap: wrap;
  gap: 4px;
  padding: 0 8px 6px;
`;

/** The tools as a menu's entries. */
const toolsToMenuItems = (tools: readonly AiTool[]) =>
  tools.map((tool) => {
    const { name, icon } = tool;
    if (tool.type !== 'tool-set') return { key: name, label: name, icon, onClick: tool.onClick };
    const children = tool.items.map(({ name, icon, onClick }) => ({
      key: name,
      label: name,
      icon,
      onClick,
    }));
    return { type: 'submenu' as const, key: name, label: name, icon, children, style: listStyle };
  });

export interface AiToolbarProps {
  tools: readonly AiTool[];
  /** Where drop-downs open; the page's body by default. */
  getBaseContainer?: () => HTMLElement;
  /** Where the menus' own popups open; the base container by default. */
  getPopupContainer?: () => HTMLElement;
}

/** The tools as a row of buttons. */
export function AiToolbar({ tools, getBaseContainer, getPopupContainer }: AiToolbarProps) {
  return (
    <Row>
      {tools.map((tool) => {
        if (tool.type !== 'tool-set') {
          return (
            <ToolbarButton key={tool.name} onClick={tool.onClick} {...tracked}>
              <ToolLabel {...tool} />
            </ToolbarButton>
          );
        }
        return (
          <Dropdown
            key={tool.name}
            trigger={['click']}
            getPopupContainer={getBaseContainer}
            menu={{
              items: toolsToMenuItems(tool.items),
              style: listStyle,
              getPopupContainer: getPopupContainer ?? getBaseContainer,
            }}
          >
            <ToolbarButton {...tracked}>
              <ToolLabel {...tool} />
              <SmallDownArrowLOutlinedIcon size={16} />
            </ToolbarButton>
          </Dropdown>
        );
      })}
    </Row>
  );
}

/** The tools in one menu, for a toolbar without room for a row of them. */
export function AiToolsMenu({
  tools,
  getPopupContainer,
  startsOpen,
  children,
}: Pick<AiToolbarProps, 'tools' | 'getPopupContainer'> & {
  startsOpen: boolean;
  children: ReactNode;
}) {
  const [isOpen, setIsOpen] = useState(startsOpen);
  return (
    <Dropdown
      trigger={['click']}
      getPopupContainer={getPopupContainer}
      open={isOpen}
      onOpenChange={setIsOpen}
      menu={{ items: toolsToMenuItems(tools) }}
    >
      <ToolbarButton {...tracked}>
        {children}
        <SmallDownArrowLOutlinedIcon size={16} />
      </ToolbarButton>
    </Dropdown>
  );
}
