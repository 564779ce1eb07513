/** OpenCode knows the plugin by this record. Its events go to the one in `server`. */
export default { id: 'burrowly-opencode', setup() {} };
