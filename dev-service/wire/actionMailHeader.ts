/** Lets desktop clients write the body of a notice themselves, in the user's language. */
export function actionMailHeader(notice: { type: string } & Record<string, string>) {
  const encoded = Buffer.from(JSON.stringify(notice)).toString('base64');
  return { 'x-tervix-special-mail-param': encoded };
}
