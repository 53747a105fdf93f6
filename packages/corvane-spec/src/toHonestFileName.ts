/**
 * Removes the invisible characters that reverse what follows them. With one, a sender can make
 * "invoice\u202efdp.exe" look like "invoiceexe.pdf". A service may leave the name out.
 */
export function toHonestFileName(name: string | null | undefined): string {
  return name?.replace(/[\u202a-\u202e\u2066-\u2069]/g, '') ?? '';
}
