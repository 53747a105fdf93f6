/*
 * Draws text as a QR code, embedded in a data URL.
 */
import { renderSVG } from 'uqr';

export const qrCodeUrl = (content: string) =>
  `data:image/svg+xml;base64,${btoa(renderSVG(content))}`;
