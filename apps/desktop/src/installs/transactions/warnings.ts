/** Trouble that never changes the course of an install: what could not be tidied up, and where. */

export interface PetInstallWarning {
  message: string;
  petId?: string;
}

export type OnPetInstallWarning = (warning: PetInstallWarning) => void;
export type Warn = (message: string) => void;

const maxWarningsPerOperation = 4;
const longestWarning = 400;

/** One for each operation. */
export function createWarningSink(
  onWarning: OnPetInstallWarning = writeToStandardError,
  petId?: string,
): Warn {
  let given = 0;
  return message => {
    if (given++ >= maxWarningsPerOperation) return;
    try {
      onWarning({ message: message.slice(0, longestWarning), ...(petId !== undefined && { petId }) });
    } catch {
      // The install goes on, whatever its audience does.
    }
  };
}

function writeToStandardError({ message }: PetInstallWarning): void {
  process.stderr.write(`[pet-install] ${message}\n`);
}
