/*
 * Lays out the buttons of the web client and of the component library side by side. The plain
 * button is drawn from two tables, one of types and one of states, crossed in nested loops; the
 * text, icon and split buttons and the colour picker are written out one by one. Nothing here
 * keeps state, and the handlers that are passed do nothing, so a click changes only what a
 * component does by itself.
 */
import { Menu } from 'antd';
import {
  AddCircleIcon,
  DeleteIcon,
  EndToEndEncryptionIcon,
  ForwardIcon,
  HeaderIconButton,
  IconButton,
  ReplyIcon,
} from 'corvane-component';
import { styled } from 'styled-components';
import {
  CorVaneButton,
  CorVaneIconButtonGroup,
  IconButtonWithDropdown,
  TagColorSelect,
  TextStyleButton,
} from '#web/components/index.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Buttons';

/**
 * Each type becomes a block of its own. Without the const assertion the entries would widen to
 * string and no longer serve as literal button types.
 */
const types = ['primary', 'default', 'text', 'link'] as const;

/**
 * Maps a label to the props that produce that state. Four types times seven states make 28
 * buttons, so one more entry here adds four. The const assertion keeps 'small' a literal, and the
 * specimens appear in the order written, since no key looks like an integer.
 */
const states = {
  ready: {},
  'with icon': { icon: <AddCircleIcon size={16} /> },
  loading: { loading: true },
  disabled: { disabled: true },
  dangerous: { danger: true },
  'dangerous, disabled': { danger: true, disabled: true },
  small: { size: 'small' },
} as const;

/**
 * Gives the header's icon button the background and icon colour of the theme's header, so that it
 * is seen on the ground it is meant for and not on the page's.
 */
const Header = styled.div`
  display: inline-flex;
  padding: 4px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.headerColorBackground};
  color: ${({ theme }) => theme.headerIconColor};
`;

/**
 * Changes the colour alone; the behaviour stays that of TextStyleButton.
 */
const Link = styled(TextStyleButton)`
  color: ${({ theme }) => theme.colorTextLink};
`;

/**
 * One element serves three split buttons. That works because a React element is only a
 * description: each place that renders it gets an instance of its own.
 */
const replyMenu = (
  <Menu
    items={[
      { key: 'all', label: 'Reply to all' },
      { key: 'attachments', label: 'Reply with attachments' },
    ]}
  />
);

/**
 * Fills a handler where the gallery has no action to run.
 */
const nothing = () => undefined;

/**
 * The type and state loops use their strings as React keys, which holds as long as no type is
 * listed twice.
 */
export function Section() {
  return (
    <>
      {types.map((type) => (
        <Specimens key={type} title={`Button, ${type}`}>
          {Object.entries(states).map(([state, props]) => (
            <Specimen key={state} label={state}>
              <CorVaneButton type={type} {...props}>
                Send invitation
              </CorVaneButton>
            </Specimen>
          ))}
        </Specimens>
      ))}
      <Specimens title="Text that acts">
        <Specimen label="in the colour of the text">
          <TextStyleButton>Show all recipients</TextStyleButton>
        </Specimen>
        <Specimen label="as a link">
          <Link>Try again</Link>
        </Specimen>
        <Specimen label="disabled">
          <TextStyleButton disabled>Show all recipients</TextStyleButton>
        </Specimen>
      </Specimens>
      <Specimens title="Icon buttons">
        <Specimen label="32 pixels">
          <IconButton title="Reply" icon={<ReplyIcon size={20} />} />
        </Specimen>
        <Specimen label="24 pixels">
          <IconButton size={24} title="Reply" icon={<ReplyIcon size={16} />} />
        </Specimen>
        <Specimen label="disabled">
          <IconButton disabled title="Reply" icon={<ReplyIcon size={20} />} />
        </Specimen>
        <Specimen label="in the window's header">
          <Header>
            <HeaderIconButton title="Forward" icon={<ForwardIcon size={20} />} />
          </Header>
        </Specimen>
        <Specimen label="a group">
          <CorVaneIconButtonGroup
            buttonSize={28}
            items={[
              { title: 'Reply to sender', icon: <ReplyIcon size={16} />, onClick: nothing },
              { title: 'Forward mail', icon: <ForwardIcon size={16} /> },
              { title: 'Delete mail', icon: <DeleteIcon size={16} />, disable: true },
            ]}
          />
        </Specimen>
        <Specimen label="encrypted from end to end">
          <EndToEndEncryptionIcon size={20} />
        </Specimen>
      </Specimens>
      <Specimens title="Split buttons">
        <Specimen label="icon">
          <IconButtonWithDropdown
            title="Reply now"
            icon={<ReplyIcon size={16} />}
            dropdown={replyMenu}
          />
        </Specimen>
        <Specimen label="icon and label">
          <IconButtonWithDropdown
            title="Reply to this"
            label="Reply"
            icon={<ReplyIcon size={16} />}
            dropdown={replyMenu}
          />
        </Specimen>
        <Specimen label="disabled, its menu still opens">
          <IconButtonWithDropdown
            disabled
            title="Reply later"
            label="Reply"
            icon={<ReplyIcon size={16} />}
            dropdown={replyMenu}
          />
        </Specimen>
        <Specimen label="no menu">
          <IconButtonWithDropdown title="Forward it" icon={<ForwardIcon size={16} />} />
        </Specimen>
      </Specimens>
      <Specimens title="Colours of tags and calendars">
        <Specimen label="choose with the mouse or the arrow keys">
          <TagColorSelect onSelect={nothing} />
        </Specimen>
      </Specimens>
    </>
  );
}
