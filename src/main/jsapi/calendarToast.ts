/** Makes a text fit for an attribute or the content of an element. */
export function escapeXmlAttribute(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&apos;');
}

/** Builds the document of a Windows toast with one button; presses start the given URLs. */
export function buildToastXml(toast: {
  launch: string;
  title: string;
  body: string;
  actionLabel: string;
  actionArguments: string;
}): string {
  const text = (name: keyof typeof toast) => escapeXmlAttribute(toast[name]);
  return `
<toast launch="${text('launch')}">
  <visual>
    <binding template="ToastGeneric">
      <text>${text('title')}</text>
      <text>${text('body')}</text>
    </binding>
  </visual>
  <actions>
    <action
      activationType="protocol"
      arguments="${text('actionArguments')}"
      content="${text('actionLabel')}"/>
  </actions>
</toast>`.trim();
}
