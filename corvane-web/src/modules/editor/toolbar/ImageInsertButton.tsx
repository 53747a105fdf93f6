import { Button, Input } from 'antd';
import { PictureLOutlinedIcon } from 'corvane-component';
import { useId, useRef, useState } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useEditorUi } from '../core/useEditorUi.ts';
import { ImageFileInput } from '../images/ImageFileInput.tsx';
import { preloadImage } from '../images/preloadImage.ts';
import { PopoverShell } from '../popovers/PopoverShell.tsx';
import { PanelButton, PanelForm, PanelList } from '../popovers/panelStyles.ts';
import { ItemAnchor, iconSize, useItemPopover } from './itemParts.tsx';
import { ToolbarButton } from './ToolbarButton.tsx';

function ImageMenu(props: { onChooseFiles: () => void; onInsertUrl: (url: string) => void }) {
  const { t } = useTranslation();
  const id = useId();
  const [url, setUrl] = useState<string>();

  if (url === undefined) {
    return (
      <PanelList role="menu">
        <PanelButton role="menuitem" onClick={props.onChooseFiles}>
          {t('editor.rooster.image.fromFile')}
        </PanelButton>
        <PanelButton
          role="menuitem"
          onClick={(event) => {
            // This entry is gone by the time the click reaches the outside-click detection.
            event.stopPropagation();
            setUrl('');
          }}
        >
          {t('editor.rooster.image.fromUrl')}
        </PanelButton>
      </PanelList>
    );
  }

  const isValid = /^https?:\/\/\S/i.test(url.trim());
  return (
    <PanelForm
      onSubmit={(event) => {
        event.preventDefault();
        event.stopPropagation();
        if (isValid) props.onInsertUrl(url.trim());
      }}
    >
      <label htmlFor={id}>
        {t('editor.rooster.image.url')}
        <Input
          id={id}
          autoFocus
          placeholder="https://"
          value={url}
          onChange={(e) => setUrl(e.target.value)}
        />
      </label>
      <footer>
        <Button type="primary" htmlType="submit" disabled={!isValid}>
          {t('editor.rooster.insert')}
        </Button>
      </footer>
    </PanelForm>
  );
}

export function ImageInsertButton() {
  const { t } = useTranslation();
  const { session } = useEditorUi();
  const popover = useItemPopover('image');
  const fileInput = useRef<HTMLInputElement>(null);

  const insertUrl = async (url: string) => {
    const image = session.root.ownerDocument.createElement('img');
    image.src = url;
    popover.choose(() => session.insertMarkup(image.outerHTML));
    const loaded = await preloadImage(url, document);
    if (loaded.isErr() && !session.signal.aborted)
      session.showError('editor.rooster.image.urlFailed');
  };

  return (
    <PopoverShell
      {...popover.shell}
      content={
        <ImageMenu
          onChooseFiles={() => popover.choose(() => fileInput.current?.click())}
          onInsertUrl={insertUrl}
        />
      }
    >
      <ItemAnchor>
        <ToolbarButton title={t('editor.rooster.toolbar.imageButton')} {...popover.trigger}>
          <PictureLOutlinedIcon size={iconSize} />
        </ToolbarButton>
        <ImageFileInput ref={fileInput} multiple onFiles={session.instance.insertImageFiles} />
      </ItemAnchor>
    </PopoverShell>
  );
}
