/** What a link to a pet says, and what its installation asks of the program. */

export type PetInstallLinkParseResult =
  | { ok: true; link: { zipUrl: string; zipHost: string; name?: string | null } }
  /** A sentence for the user. */
  | { ok: false; reason: string };

export interface PetInstallLinkHandlerDeps {
  confirmInstall(text: DialogText): Promise<boolean>;
  installFromZipUrl(url: string): Promise<{ petId: string }>;
  onInstalled(): void;
  showError(text: DialogText): Promise<void>;
  log(level: 'info' | 'warn' | 'error', message: string, fields?: Record<string, unknown>): void;
}

interface DialogText {
  title: string;
  message: string;
  detail: string;
}
