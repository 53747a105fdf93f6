/** Whether a response's body is the page with which the anti-bot gateway blocks a request. */
export function isKeltoBlockResponse(body: unknown): body is string {
  return (
    typeof body === 'string' && body.includes('rgv587_flag:sm') && body.includes('window._config_')
  );
}
