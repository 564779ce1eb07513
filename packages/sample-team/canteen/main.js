/** Reads out what the canteen has today. */
const menu = 'https://canteen.harbour-lane.example/today.json';

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({
  async start(sdk) {
    await sdk.commands.register({ id: 'today', title: "What's for lunch?" }, async () => {
      const { ok, json } = await sdk.net.fetch(menu);
      if (!ok) throw new Error('The canteen tells nothing today');
      const { dish, dessert } = /** @type {{ dish: string, dessert: string }} */ (json);
      await sdk.pet.speak(`${dish}, and ${dessert} after that`);
    });
  },
});
