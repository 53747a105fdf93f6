import { EditLOutlinedIcon, textEllipsisCss, UnlinkLOutlinedIcon } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useEditorUi } from '../core/useEditorUi.ts';
import { getPasteOptionPosition } from '../paste/pasteOptionPlacement.ts';
import { FloatingBar } from '../popovers/FloatingBar.ts';
import { ToolbarButton } from '../toolbar/ToolbarButton.tsx';
import { removeClickedLink } from './linkEditing.ts';

const Url = styled.span`
  ${textEllipsisCss}
  max-width: 232px;
  padding: 0 8px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

/** Shows where a clicked link leads, and offers to edit or remove it. */
export function LinkBubble({ anchor }: { anchor: HTMLAnchorElement }) {
  const { t } = useTranslation();
  const { session, openLinkForm } = useEditorUi();
  const href = anchor.getAttribute('href') ?? '';

  const withLink = (command: () => void) => {
    session.updateView({ clickedLink: undefined });
    session.editor.focus();
    if (session.root.contains(anchor)) command();
  };

  return (
    <FloatingBar
      aria-label={t('editor.rooster.toolbar.linkButton')}
      style={getPasteOptionPosition(session.area, session.root)}
    >
      <Url title={href}>{href}</Url>
      <ToolbarButton
        title={t('editor.rooster.link.edit')}
        onClick={(event) => {
          // The form would take this click for one outside of it.
          event.stopPropagation();
          withLink(() => openLinkForm(anchor));
        }}
      >
        <EditLOutlinedIcon size={16} />
      </ToolbarButton>
      <ToolbarButton
        title={t('editor.rooster.link.remove')}
        onClick={() => withLink(() => removeClickedLink(session, anchor))}
      >
        <UnlinkLOutlinedIcon size={16} />
      </ToolbarButton>
    </FloatingBar>
  );
}
