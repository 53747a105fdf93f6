/*
 * Tries out the layers that open above the page: popovers, menus, dialogs, messages, floats,
 * drawers and confirmations. Most of them are controlled: a boolean in MenuButton, RewritePop or
 * Opener is set by a button and cleared by the layer's callback or a button inside it. The plain
 * popovers keep no state here, while messages and one confirmation are opened by a function call.
 * Menu entries, messages and placements are constant tables shared by the specimens below them.
 */
import { type ReactNode, useState } from 'react';
import styled, { useTheme } from 'styled-components';
import {
  Button,
  COLORS,
  ConfigProvider,
  Confirm,
  confirm,
  Drawer,
  Float,
  type FloatProps,
  Menu,
  type MenuEntry,
  type MessageProps,
  Modal,
  ModalFooter,
  openMessage,
  type Placement,
  Pop,
  Popover,
} from 'veldra-next';
import { Delete20, Print20 } from 'veldra-next/icons';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Layers of the assistant’s design kit';

const Row = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;
`;

/**
 * Three columns turn the twelve placements into four rows, in the order of the list.
 */
const Grid = styled.div`
  display: grid;
  grid-template-columns: repeat(3, minmax(0, 120px));
  gap: 8px;
`;

const Card = styled.div`
  padding: 12px 16px;
  border-radius: 8px;
  color: ${COLORS.Text_1};
  background: ${COLORS.Background_Float};
  box-shadow: 0 4px 24px rgb(0 0 0 / 20%);
`;

/**
 * Gives the hover popover's text its spacing, as part of the content itself.
 */
const Padded = styled.div`
  padding: 12px 16px;
`;

/**
 * The framed text sets no colours of its own, so the white ground keeps its default black letters
 * readable in dark mode.
 */
const Frame = styled.iframe`
  display: block;
  width: 100%;
  height: 200px;
  border: 0;
  background: white;
`;

/**
 * Each name serves as React key, button text and placement at once, so a name may stand here only
 * once.
 */
const placements: Placement[] = [
  'topLeft',
  'top',
  'topRight',
  'leftTop',
  'left',
  'leftBottom',
  'rightTop',
  'right',
  'rightBottom',
  'bottomLeft',
  'bottom',
  'bottomRight',
];

/**
 * Covers the forms an entry can take: an object with or without a key, a bare string such as
 * 'Shorter', and the word 'divider'. Length sits inside the tone entry, which makes the menu three
 * levels deep. Both MenuButton and RewritePop show this list.
 */
const menuItems: MenuEntry[] = [
  { key: 'print', title: 'Print', icon: <Print20 /> },
  {
    key: 'tone',
    title: 'Change the tone',
    items: [
      { key: 'friendly', title: 'Friendlier' },
      { key: 'formal', title: 'More formal' },
      { key: 'length', title: 'Length', items: ['Shorter', 'Longer'] },
    ],
  },
  { title: 'Translate', items: ['English', 'Italiano', 'Français'] },
  { key: 'send', title: 'Send to the whole team', isDisabled: true },
  'divider',
  { key: 'delete', title: 'Delete the draft', icon: <Delete20 />, isDanger: true },
];

/**
 * Two paths lead to isOpen: the popover reports its own opening and closing through
 * onVisibleChange, and a choice in the menu closes it from here.
 */
function MenuButton() {
  const [isOpen, setIsOpen] = useState(false);
  const [chosen, setChosen] = useState('nothing yet');
  // Receives the choice as a list of steps and joins them for display: ['a', 'b'] reads a › b. The
  // popover is controlled, so it has to be closed here as well.
  const choose = (path: string[]) => {
    setChosen(path.join(' › '));
    setIsOpen(false);
  };
  return (
    <Row>
      <Popover
        placement="bottomLeft"
        visible={isOpen}
        onVisibleChange={setIsOpen}
        content={<Menu aria-label="Rewrite" items={menuItems} onSelect={choose} />}
      >
        <Button>Rewrite</Button>
      </Popover>
      <span>Chosen: {chosen}</span>
    </Row>
  );
}

/**
 * Offers the same menu in a Pop. Unlike MenuButton it opens through the button's own click, and it
 * drops the choice: selecting an entry and dismissing the layer both just close it.
 */
function RewritePop() {
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  return (
    <Pop
      visible={isOpen}
      title={{ text: 'Rewrite' }}
      content={<Menu aria-label="Rewrite" items={menuItems} onSelect={close} />}
      onClose={close}
    >
      <Button onClick={() => setIsOpen(true)}>Pop: a popover on an iPad</Button>
    </Pop>
  );
}

/** Shows something for as long as the user leaves it open. */
function Opener({
  label,
  children,
}: {
  /**
   * Text of the button that opens the layer.
   */
  label: string;
  /**
   * Called on every render, also while closed, so the layer stays in the tree and is told by
   * isOpen to show or hide. Calling close sets the flag back to false.
   */
  children: (isOpen: boolean, close: () => void) => ReactNode;
}) {
  // Each Opener has a flag of its own, so opening one layer does not close another.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button onClick={() => setIsOpen(true)}>{label}</Button>
      {children(isOpen, () => setIsOpen(false))}
    </>
  );
}

/**
 * The type is both the React key and the button's text, so each type may appear once. The entries
 * differ on purpose in what they leave out: success has no title, and only the warning names its
 * buttons and asks for a mask.
 */
const messages: MessageProps[] = [
  { type: 'info', title: 'The assistant has moved', message: 'You now find it below the text.' },
  { type: 'confirm', title: 'Replace your text?', message: 'Undo brings it back.' },
  { type: 'success', message: 'The reply to Pia Tamm has been sent.' },
  {
    type: 'warning',
    title: 'Send without an attachment?',
    message: 'Your text mentions “the attached plan”, but nothing is attached.',
    confirmText: 'Send',
    cancelText: 'Go back',
    mask: true,
  },
];

/**
 * Takes a named place or distances from the edges, in numbers or percentages. JSON.stringify turns
 * each into key and label, so the second one reads {"right":24,"bottom":24}.
 */
const floats: FloatProps['placement'][] = [
  'center',
  { right: 24, bottom: 24 },
  { left: '25%', top: '10%' },
];

/**
 * Built once when the module loads, as long content for the drawer. The index starts at 0, so the
 * paragraphs are numbered 1 to 12.
 */
const paragraphs = Array.from({ length: 12 }, (_, index) => (
  // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes.
  <p key={index}>{index + 1}. Answers may be wrong. Read them before you send them.</p>
));

export function Section() {
  // Reduces the theme's scheme to the two modes passed to the kit; without 'dark' it is light.
  const mode = useTheme().colorScheme === 'dark' ? 'dark' : 'light';
  // The function itself is passed, so React calls it as the initialiser and keeps what it returns.
  // Writing confirm() instead would make a new handle on every render and throw away all but the
  // first. The button for three choices calls show on this handle.
  const [phone] = useState(confirm);
  return (
    <ConfigProvider value={{ theme: 'modern', mode, locale: 'en-US' }}>
      <Specimens title="Popovers and menus">
        <Specimen label="Each placement; at the window’s edge it changes sides">
          <Grid>
            {placements.map((placement) => (
              <Popover
                key={placement}
                hasArrow
                placement={placement}
                placementOffset={[10, 0]}
                title="Berth 12"
                content="Free from Monday until the end of the week"
              >
                <Button>{placement}</Button>
              </Popover>
            ))}
          </Grid>
        </Specimen>
        <Specimen label="Stays open on the way to it">
          <Popover
            trigger="hover"
            placement="right"
            placementOffset={[48, 0]}
            content={<Padded>From the summary of Pia’s mail of 3 March</Padded>}
          >
            <Button>Point at me</Button>
          </Popover>
        </Specimen>
        <Specimen label="A menu with a group and submenus">
          <MenuButton />
        </Specimen>
      </Specimens>
      <Specimens title="Dialogs">
        <Specimen label="Moved by its header, resized by its corners">
          <Row>
            <Opener label="Agreement">
              {(isOpen, close) => (
                <Modal
                  mask
                  visible={isOpen}
                  header="Use of the writing assistant"
                  content={<Frame title="Agreement" srcDoc="<p>Answers may be wrong.</p>" />}
                  footer={
                    <ModalFooter
                      confirm={<Button>I have read and agree to this</Button>}
                      cancel={<Button>Decline</Button>}
                    />
                  }
                  onConfirm={close}
                  onCancel={close}
                />
              )}
            </Opener>
            <Opener label="Beside your work">
              {(isOpen, close) => (
                <Modal
                  visible={isOpen}
                  placement={{ right: 24, bottom: 24 }}
                  header="Notes"
                  content="The page stays usable."
                  onConfirm={close}
                  onCancel={close}
                />
              )}
            </Opener>
          </Row>
        </Specimen>
        <Specimen label="Messages">
          <Row>
            {messages.map((message) => (
              <Button key={message.type} onClick={() => openMessage(message)}>
                {message.type}
              </Button>
            ))}
          </Row>
        </Specimen>
        <Specimen label="Float">
          <Row>
            {floats.map((placement) => (
              <Opener key={JSON.stringify(placement)} label={JSON.stringify(placement)}>
                {(isOpen, close) => (
                  <Float visible={isOpen} placement={placement}>
                    <Card>
                      Berth 12 is free <Button onClick={close}>Hide</Button>
                    </Card>
                  </Float>
                )}
              </Opener>
            ))}
          </Row>
        </Specimen>
      </Specimens>
      <Specimens title="On a phone">
        <Specimen label="A drawer; pull it down to close it">
          <Row>
            <Opener label="Drawer">
              {(isOpen, close) => (
                <Drawer
                  visible={isOpen}
                  title={{ text: 'Use of the writing assistant' }}
                  content={paragraphs}
                  onClose={close}
                />
              )}
            </Opener>
            <RewritePop />
          </Row>
        </Specimen>
        <Specimen label="Confirmations">
          <Row>
            <Opener label="Two buttons">
              {(isOpen, close) => (
                <Confirm
                  visible={isOpen}
                  title="Discard the draft?"
                  description="The assistant’s answer is lost too."
                  actions={{
                    buttons: [
                      { id: 'keep', text: 'Keep' },
                      { id: 'discard', text: 'Discard', isDanger: true, isBold: true },
                    ],
                  }}
                  onClose={close}
                />
              )}
            </Opener>
            <Button
              onClick={() =>
                phone.show({
                  title: 'Send the reply',
                  actions: {
                    buttons: [
                      { id: 'now', text: 'Now' },
                      { id: 'later', text: 'Tomorrow at 8:00' },
                      { id: 'never', text: 'Don’t send it' },
                    ],
                  },
                })
              }
            >
              Three buttons
            </Button>
          </Row>
        </Specimen>
      </Specimens>
    </ConfigProvider>
  );
}
