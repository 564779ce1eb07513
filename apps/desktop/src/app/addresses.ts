/**
 * Where the makers are found. These are placeholders that a deployment replaces, chosen so that nobody else can own
 * them: `.example` is reserved, and GitHub gives out no name with two hyphens in a row.
 */

export const websiteUrl = 'https://burrowly.example/';
/** Where organizations keep what their people's computers shall have. */
export const teamsApiUrl = 'https://teams.burrowly.example';
export const builtInPetGalleryUrl = 'https://burrowly.example/pets/quillby';

export const githubApiUrl = 'https://api.github.com';
export const githubWebUrl = 'https://github.com';

export const githubRepository = process.env.BURROWLY_GITHUB_REPOSITORY || 'burrowly--placeholder/burrowly';
/** Nobody can own a placeholder, so nobody needs to ask there, or hear that it failed. */
export const areReleasesPublished = !/^[^/]*--/.test(githubRepository);
export const releasesPageUrl = `${githubWebUrl}/${githubRepository}/releases`;
