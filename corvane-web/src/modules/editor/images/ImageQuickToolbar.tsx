/*
 * Shows a floating bar for one image and turns its buttons into edits of that image through the
 * session and its editor. The geometry hook measures the image and the bar, and both the bar and
 * the resize frame are placed from its result. The size menu is rendered first and then moved by a
 * layout effect, since its place depends on its measured box. Frame and menu both end in
 * `resizeImage`, while replacing goes through the hidden file field to the session.
 */
import { DeleteLOutlinedIcon, ReplacePictureLOutlinedIcon } from 'corvane-component';
import { useLayoutEffect, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useEditorUi } from '../core/useEditorUi.ts';
import { FloatingBar } from '../popovers/FloatingBar.ts';
import { floatingPanelCss, PanelButton } from '../popovers/panelStyles.ts';
import { SelectButton } from '../toolbar/itemParts.tsx';
import { ToolbarButton } from '../toolbar/ToolbarButton.tsx';
import { ImageFileInput } from './ImageFileInput.tsx';
import { ImageResizeFrame } from './ImageResizeFrame.tsx';
import { deleteImage, resizeImage } from './imageOperations.ts';
import { getSizeMenuPlacement, getVisibleEditorRect, sizeMenuGap } from './quickToolbarGeometry.ts';
import { useQuickToolbarGeometry } from './useQuickToolbarGeometry.ts';

/**
 * `left: 50%` starts the menu at the middle of the bar, and the `-50%` in its inline `translate`
 * centers it there, so an offset of 0 means centered.
 */
const SizeMenu = styled.div`
  ${floatingPanelCss}
  position: absolute;
  left: 50%;
  display: grid;
  width: 200px;
`;

/**
 * One shared object, so that setting it again while the menu is closed is no change of state and
 * renders nothing.
 */
const closedPlacement = { offset: 0, isAbove: false };

/** Floats next to the selected image with its size menu, replacement and deletion. */
export function ImageQuickToolbar({ image }: { image: HTMLImageElement }) {
  const { t } = useTranslation();
  const { session } = useEditorUi();
  const { editor, area, root } = session;
  const toolbar = useRef<HTMLDivElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  const fileInput = useRef<HTMLInputElement>(null);
  // Holds the image the menu was opened for instead of a flag: once `image` is another one, the
  // menu counts as closed without a reset.
  const [menuImage, setMenuImage] = useState<HTMLImageElement>();
  const [placement, setPlacement] = useState(closedPlacement);
  const geometry = useQuickToolbarGeometry(image, area, toolbar);
  const isMenuOpen = menuImage === image;

  // The menu must be in the document to be measured, and a layout effect moves it before the
  // browser paints. With `geometry` as a dependency, it is placed again when the bar moves.
  useLayoutEffect(() => {
    if (!isMenuOpen) return setPlacement(closedPlacement);
    const visible = getVisibleEditorRect(area);
    if (!geometry || !visible || !toolbar.current || !menu.current) return;
    const bar = toolbar.current.getBoundingClientRect();
    setPlacement(getSizeMenuPlacement(bar, menu.current.getBoundingClientRect(), visible));
  }, [isMenuOpen, geometry, area]);

  // Has to stay below all hooks, which React needs in the same order on each render.
  if (!geometry) return null;
  const { position, imageBox } = geometry;
  // The natural size is 0 until the image has loaded, or if it can't; the shown size then stands
  // in and keeps the ratio from dividing by zero.
  const naturalWidth = image.naturalWidth || imageBox.width;
  const ratio = (image.naturalHeight || imageBox.height) / naturalWidth;
  const { paddingLeft, paddingRight } = getComputedStyle(root);
  // `clientWidth` includes the padding, which text and images can't use.
  const lineWidth =
    root.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
  // With a line of 600 px, an image of 1200 × 800 gets the widths 150, 300, 600 and 1200, and the
  // ratio makes the first 150 × 100. One of 400 px gets 100, 200, 600 and 400: fitting the width
  // also enlarges.
  const sizes = [
    { label: t('editor.rooster.image.small'), width: Math.min(naturalWidth, lineWidth) / 4 },
    { label: t('editor.rooster.image.medium'), width: Math.min(naturalWidth, lineWidth) / 2 },
    { label: t('editor.rooster.image.fitWidth'), width: lineWidth },
    { label: t('editor.rooster.image.original'), width: naturalWidth },
  ];

  return (
    <>
      <ImageResizeFrame box={imageBox} onResize={(size) => resizeImage(editor, image, size)} />
      <FloatingBar
        ref={toolbar}
        aria-label={t('editor.rooster.toolbar.imageButton')}
        style={{ ...position, translate: '-50%' }}
      >
        <SelectButton
          width={104}
          title={t('editor.rooster.image.size')}
          aria-haspopup
          aria-expanded={isMenuOpen}
          onClick={() => setMenuImage(isMenuOpen ? undefined : image)}
        >
          {Math.round(imageBox.width)} × {Math.round(imageBox.height)}
        </SelectButton>
        {isMenuOpen && (
          <SizeMenu
            ref={menu}
            role="menu"
            style={{
              translate: `calc(${placement.offset}px - 50%)`,
              [placement.isAbove ? 'bottom' : 'top']: `calc(100% + ${sizeMenuGap}px)`,
            }}
          >
            {sizes.map(({ label, width }) => (
              <PanelButton
                key={label}
                role="menuitem"
                onClick={() => resizeImage(editor, image, { width, height: width * ratio })}
              >
                {label}
              </PanelButton>
            ))}
          </SizeMenu>
        )}
        {session.getProps().uploadImage && (
          <ToolbarButton
            title={t('editor.rooster.image.replace')}
            onClick={() => fileInput.current?.click()}
          >
            <ReplacePictureLOutlinedIcon size={16} />
          </ToolbarButton>
        )}
        <ToolbarButton
          title={t('editor.rooster.image.delete')}
          onClick={() => deleteImage(editor, image)}
        >
          <DeleteLOutlinedIcon size={16} />
        </ToolbarButton>
        <ImageFileInput
          ref={fileInput}
          onFiles={([file]) => file && session.replaceImage(image, file)}
        />
      </FloatingBar>
    </>
  );
}
