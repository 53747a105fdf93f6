import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';

const Frame = styled.iframe`
  flex: 1;
  width: 100%;
  min-height: 0;
  border: 0;
  background: #fff;
`;

/** No script, no request: whoever wrote the mail learns nothing of its being read. */
const policy = "default-src 'none'; img-src data:; style-src 'unsafe-inline'";
const style = `
  body { margin: 24px; color: #1b1f26; font: 14px/1.6 system-ui, sans-serif; overflow-wrap: anywhere }
  img { max-width: 100% }
`;

/** Shows the markup of a mail from outside where it can do nothing but be read. */
export function MailBody({ html }: { html: string }) {
  const { t } = useTranslation();
  return (
    <Frame
      title={t('previewEml.body')}
      // Links open elsewhere, through the main process.
      sandbox="allow-popups"
      srcDoc={`<!doctype html><meta http-equiv="Content-Security-Policy" content="${policy}">
        <base target="_blank"><style>${style}</style>${html}`}
    />
  );
}
