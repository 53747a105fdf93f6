import type { BeforeSendResult, ExtensionHost, MailBodyToTransform } from '../extensionTypes.ts';
import { hasPermission, loadOnce } from './watermarkRequests.ts';

const optionKey = 'enable-watermark';
const markerHeader = 'x-corvane-quorvel-content-watermark';

const englishLabel = 'Watermark the text';
const labels: Readonly<Record<string, string>> = {
  de: 'Text mit Wasserzeichen versehen',
  es: 'Añadir marca de agua al texto',
  fr: 'Ajouter un filigrane au texte',
  ja: '本文に透かしを入れる',
  zh: '为正文添加水印',
};

export function createGetComposeOptions() {
  const isAllowed = loadOnce((host) =>
    hasPermission(host, 'quorvelAllowSendMailWithContentWatermark'),
  );
  return async (host: ExtensionHost) => {
    if (!(await isAllowed(host))) return [];
    const label = labels[host.i18n.getAppLanguage().slice(0, 2)] ?? englishLabel;
    return [{ type: 'checkbox', key: optionKey, label }];
  };
}

export function createOnBeforeSendMail() {
  return async (mail: { composeOptions: Record<string, boolean> }): Promise<BeforeSendResult> =>
    mail.composeOptions[optionKey] === true
      ? { canSend: true, extendHeaders: { [markerHeader]: 'true' } }
      : { canSend: true };
}

export function createTransformMailBody() {
  return async (mail: MailBodyToTransform, host: ExtensionHost): Promise<string> => {
    try {
      const headers = await host.mail.getHeaders(mail.mailId);
      if (headers.isErr() || headers.value[markerHeader] !== 'true') return mail.body;
      const { watermarkTexts } = await import('./watermarkTexts.ts');
      return await watermarkTexts(mail, host);
    } catch {
      return mail.body;
    }
  };
}
