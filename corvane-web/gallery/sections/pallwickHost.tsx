import type { EngineController } from 'quintel-ostrand/engine';
import { OstrandClipboardEvent, OstrandDataTransfer } from 'quintel-ostrand/view';
import { useEffect, useRef, useState } from 'react';
import styled, { useTheme } from 'styled-components';
import { hostClipboardPlugin, OstrandEditor, templateInputSerializer } from 'tessild';
import {
  alert$,
  checkJsApi,
  confirm$,
  getChannel,
  getENV,
  openLink$,
  toast$,
  whichOneRuntime,
} from 'veldra/host';
import { BORDER_RADIUS, COLORS, ConfigProvider } from 'veldra-next';
import { CorVaneButton } from '#web/components/index.ts';
import { startFakePallwickHost } from '../fakePallwickHost.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Pallwick host';

const Log = styled.pre`
  box-sizing: border-box;
  width: 560px;
  max-width: 100%;
  min-height: 180px;
  margin: 0;
  white-space: pre-wrap;
`;

const Field = styled.div`
  width: 320px;
  max-width: 100%;
  margin-bottom: 8px;
  padding: 8px 12px;
  border: 1px solid ${COLORS.Line};
  border-radius: ${BORDER_RADIUS.LARGE};
`;

const plugins = [hostClipboardPlugin];

function HostPaste() {
  const controller = useRef<EngineController>(undefined);
  const [value, setValue] = useState(() => templateInputSerializer.text2Value(''));
  const paste = () => {
    const event = new OstrandClipboardEvent('ostrandPaste');
    controller.current?.run('onOstrandPaste', event.setClipboardData(new OstrandDataTransfer()));
  };
  return (
    <>
      <Field>
        <OstrandEditor
          aria-label="Text"
          value={value}
          onChange={(change) => setValue(change.value)}
          placeholder="Write or paste"
          plugins={plugins}
          setController={(created) => {
            controller.current = created;
          }}
        />
      </Field>
      <CorVaneButton onClick={paste}>Paste without content</CorVaneButton>
    </>
  );
}

const calls = {
  openLink$: () => openLink$({ url: 'https://example.com' }),
  alert$: () => alert$({ message: 'Berth 12 is free' }),
  confirm$: () => confirm$({ message: 'Take berth 12?' }),
  toast$: () => toast$(),
  checkJsApi: () => checkJsApi({ jsApiList: ['biz.util.openLink', 'biz.util.scan'] }),
};

export function Section() {
  const mode = useTheme().colorScheme === 'dark' ? 'dark' : 'light';
  const [lines, setLines] = useState<readonly string[]>([]);
  const [environment, setEnvironment] = useState(getENV);
  const log = (...parts: unknown[]) =>
    setLines((last) => [
      ...last.slice(-7),
      parts.map((part) => (typeof part === 'string' ? part : JSON.stringify(part))).join(' '),
    ]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the host is there as long as the section.
  useEffect(() => {
    const stop = startFakePallwickHost((name, params) => log('→', name, params));
    setEnvironment(getENV());
    const channel = getChannel('harbour');
    const listener = (event: unknown) => log('event', event);
    void channel.subscribe('arrival', listener);
    return () => {
      channel.unsubscribe('arrival', listener);
      stop();
    };
  }, []);

  return (
    <ConfigProvider value={{ theme: 'modern', mode, locale: 'en-US' }}>
      <Specimens title="Calls">
        {Object.entries(calls).map(([name, call]) => (
          <Specimen key={name} label={name}>
            <CorVaneButton
              onClick={async () => {
                const answer = await call();
                if (answer) log('←', answer);
              }}
            >
              Call
            </CorVaneButton>
          </Specimen>
        ))}
        <Specimen label="channel">
          <CorVaneButton
            onClick={() => getChannel('harbour').publish('arrival', { ship: 'Marguerite' })}
          >
            Publish
          </CorVaneButton>
        </Specimen>
      </Specimens>
      <Specimens title="What the host hears">
        <Specimen label={`${whichOneRuntime()}, ${Object.values(environment).join(', ')}`}>
          <Log>{lines.join('\n')}</Log>
        </Specimen>
        <Specimen label="An empty paste takes the host's clipboard">
          <HostPaste />
        </Specimen>
      </Specimens>
    </ConfigProvider>
  );
}
