/** Whoever is silent for so long has said everything. */
export const pauseMs = 500;
