/*
 * Draws a text field for a tag's name with a colour button as its prefix. The caller owns both
 * values and hears of changes through the two callbacks; only the open state of the colour palette
 * lives here. Typing goes straight to onNameChange, while a colour travels from the palette to
 * onColorChange.
 */
import { Input, type InputProps } from 'antd';
import { TagAIFilledIcon, TagsLFilledIcon } from 'corvane-component';
import { MailNavNameLengthLimit } from 'corvane-core-sdk/constants';
import { useState } from 'react';
import { TagColorSelect, WithoutArrowPopover } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { RowButton } from '../rows/rowParts.ts';

export interface TagEditInputProps
  extends Pick<InputProps, 'onBlur' | 'onPressEnter' | 'readOnly' | 'style'> {
  name: string;
  color: string;
  /**
   * Chooses the icon on the colour button and nothing else.
   */
  ai: boolean;
  onNameChange: (name: string) => void;
  onColorChange: (color: string) => void;
}

/** A tag's name, with a button for its colour in front. It takes the focus when it appears. */
export function TagEditInput(props: TagEditInputProps) {
  // What is left over, such as onBlur or readOnly, goes to the antd input.
  const { name, color, ai, onNameChange, onColorChange, ...others } = props;
  const { t } = useTranslation();
  // The popover is controlled so that choosing a colour can close it, since a click inside its
  // content doesn't do so by itself.
  const [isPaletteOpen, setIsPaletteOpen] = useState(false);
  const Icon = ai ? TagAIFilledIcon : TagsLFilledIcon;
  const palette = (
    <TagColorSelect
      style={{ boxSizing: 'content-box', padding: 8 }}
      onSelect={(choice) => {
        onColorChange(choice.color);
        setIsPaletteOpen(false);
      }}
    />
  );
  return (
    <Input
      {...others}
      autoFocus
      value={name}
      maxLength={MailNavNameLengthLimit}
      aria-label={t('mail.tag.input.name.placeholder')}
      placeholder={t('mail.tag.input.name.placeholder')}
      onChange={({ target }) => onNameChange(target.value)}
      prefix={
        <WithoutArrowPopover
          trigger="click"
          placement="bottomLeft"
          open={isPaletteOpen}
          onOpenChange={setIsPaletteOpen}
          content={palette}
        >
          <RowButton
            aria-label={t('mail.nav.change.tag.color')}
            style={{ margin: '-2px 0 -2px -6px' }}
          >
            <Icon size={16} style={{ color }} />
          </RowButton>
        </WithoutArrowPopover>
      }
    />
  );
}
