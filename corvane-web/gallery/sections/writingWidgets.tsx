import { useState } from 'react';
import styled, { useTheme } from 'styled-components';
import {
  DarkWaterMark,
  ErrorMessage,
  ImageWithCheckBox,
  PendingMessage,
  PopoverMenu,
  ProcessingMessage,
  ProtocolModal,
  SelectMessage,
  settings,
} from 'tessild';
import { ProtocolModal as MobileProtocolModal } from 'tessild/mobile';
import { Button, ConfigProvider, type MenuItem } from 'veldra-next';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Writing widgets';

const Conversation = styled.div`
  width: 340px;
  max-width: 100%;
`;

const sentence =
  'The quay wall at berth 12 has moved by four millimetres since the last survey. Divers will look at its footing next week. ';

const drawPicture = (drawing: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="160" height="100">${drawing}</svg>`)}`;

const picture = drawPicture(
  '<rect width="160" height="100" fill="#9fc7e8"/><path d="M0 70h160v30H0z" fill="#3f78a8"/><path d="M40 70l10 14h60l12-14z" fill="#c4483a"/><path d="M78 20v50H50z" fill="#fff"/>',
);

const watermark = drawPicture(
  '<text x="10" y="60" fill="#888" fill-opacity="0.3" font-size="16" transform="rotate(-20 60 60)">Whitfield</text>',
);
const getImageUrl = async () => ({ result: watermark });

const agreement = '<body style="font: 14px sans-serif"><p>Answers may be wrong. Read them.</p>';
settings.agreementUrl = `data:text/html,${encodeURIComponent(agreement)}`;

const actions: MenuItem[] = [
  { key: 'shorten', title: 'Shorten' },
  { key: 'translate', title: 'Translate', items: ['English', 'Italiano'] },
];

function Agreement() {
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  return (
    <>
      <Button onClick={() => setIsOpen(true)}>Open</Button>
      {isOpen && <ProtocolModal onConfirm={close} onCancel={close} />}
    </>
  );
}

function Actions() {
  const [chosen, setChosen] = useState('Choose');
  return (
    <PopoverMenu items={actions} onSelect={(path) => setChosen(path.join(' › '))}>
      <Button>{chosen}</Button>
    </PopoverMenu>
  );
}

function Picture({ url }: { url: string }) {
  const [isSelected, setIsSelected] = useState(true);
  return (
    <div style={{ width: 160 }}>
      <ImageWithCheckBox
        url={url}
        minHeight={100}
        isSelected={isSelected}
        onSelect={() => setIsSelected((last) => !last)}
      />
    </div>
  );
}

export function Section() {
  const mode = useTheme().colorScheme === 'dark' ? 'dark' : 'light';
  return (
    <ConfigProvider value={{ theme: 'modern', mode, locale: 'zh-CN' }}>
      <Specimens title="Messages">
        <Specimen label="SelectMessage">
          <Conversation>
            <SelectMessage citeContent={sentence} sendContent="Make it shorter" />
          </Conversation>
        </Specimen>
        <Specimen label="SelectMessage, folded">
          <Conversation>
            <SelectMessage citeContent={sentence.repeat(5)} sendContent="Make it shorter" />
          </Conversation>
        </Specimen>
        <Specimen label="PendingMessage">
          <Conversation>
            <PendingMessage content={sentence} actions={actions} />
          </Conversation>
        </Specimen>
        <Specimen label="ProcessingMessage">
          <Conversation>
            <ProcessingMessage content="Writing" needDanceDot />
          </Conversation>
        </Specimen>
        <Specimen label="ErrorMessage">
          <Conversation>
            <ErrorMessage reason="The service doesn't respond." retryVisible />
          </Conversation>
        </Specimen>
      </Specimens>
      <Specimens title="Agreement and menu">
        <Specimen label="ProtocolModal">
          <Agreement />
        </Specimen>
        <Specimen label="PopoverMenu">
          <Actions />
        </Specimen>
        <Specimen label="ProtocolModal on a phone">
          <div style={{ width: 320 }}>
            <MobileProtocolModal />
          </div>
        </Specimen>
      </Specimens>
      <Specimens title="Pictures">
        <Specimen label="ImageWithCheckBox">
          <Picture url={picture} />
        </Specimen>
        <Specimen label="without a picture">
          <Picture url="" />
        </Specimen>
        <Specimen label="DarkWaterMark">
          <DarkWaterMark getImageUrl={getImageUrl} style={{ width: 320, padding: 16 }}>
            {sentence}
          </DarkWaterMark>
        </Specimen>
      </Specimens>
    </ConfigProvider>
  );
}
