/** Lets the pet answer from the company's handbook. */

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({
  async start(sdk) {
    await sdk.assistant.registerCapability(
      {
        id: 'look-up',
        description: "Looks up the company's handbook: how things are done there, and whom to ask",
        inputSchema: { type: 'object', properties: {} },
      },
      async () => ({ handbook: (await sdk.config.get()).answers ?? [] }),
    );
  },
});
