/** A sign of two parts or a guillemet that may lose its word at the end of a line, or a typewriter's apostrophe. */
export const looseFrenchSign = /'| [:;?!»]|« |«(?!\u00a0)|(?<!\u00a0)[;?!»]/;
