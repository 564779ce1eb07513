/** Tells whether the machine is online and how its battery does, while anybody wants to know. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import { machineIs, type WireMachine, watchMachine } from '../protocol/window-process';
import { type Bus, call, onSignal, systemBus } from './bus';
import type { Host } from './host';

const powerService = 'org.freedesktop.UPower';
const propertiesOf = 'org.freedesktop.DBus.Properties';
const powerPath = '/org/freedesktop/UPower';

export function serveMachine(host: Host): void {
  let stop = () => {};
  // The last watch ends first, so being asked twice in a row leaves one set of listeners, not two.
  host.on(watchMachine, isWanted => {
    stop();
    if (isWanted) stop = watch(machine => host.tell(machineIs, machine));
  });
}

function watch(tell: (machine: WireMachine) => void): () => void {
  const network = Gio.NetworkMonitor.get_default();
  const bus = systemBus();
  let isOver = false;
  let stopHearing = () => {};

  // Both signals lead here, and everything is read afresh. A missing bus or a failed call counts
  // as no battery, so the network is still reported. `isOver` is checked after the wait, since the
  // watch may have been stopped meanwhile.
  async function look(): Promise<void> {
    const battery = await bus.then(bus => bus && readBattery(bus)).catch(() => undefined);
    if (!isOver) tell({ isOnline: network.get_network_available(), battery });
  }

  const listener = network.connect('network-changed', look);
  // The bus may arrive after the watch has been stopped, and then nothing is subscribed that
  // nobody would end.
  bus.then(bus => {
    if (bus && !isOver) stopHearing = onSignal(bus, propertiesOf, 'PropertiesChanged', look, powerService);
  });
  void look();
  return () => {
    isOver = true;
    network.disconnect(listener);
    stopHearing();
  };
}

/** All batteries together, as the desktop's own panel shows them. */
async function readBattery(bus: Bus): Promise<WireMachine['battery']> {
  // GetAll answers with a tuple that holds one dictionary, hence the first element.
  const read = async (path: string, iface: string) => {
    const remote = { name: powerService, path, iface: propertiesOf };
    const answer = await call(bus, remote, 'GetAll', new GLib.Variant('(s)', [iface]));
    return (answer.recursiveUnpack() as [Record<string, unknown>])[0];
  };
  const { IsPresent, Percentage } = await read(
    `${powerPath}/devices/DisplayDevice`,
    `${powerService}.Device`,
  );
  const { OnBattery } = await read(powerPath, powerService);
  // With IsPresent true, Percentage 79.6 and OnBattery false this gives 80 percent, plugged in.
  // Without a battery present it is undefined.
  return IsPresent === true
    ? { percent: Math.round(Percentage as number), isPluggedIn: OnBattery === false }
    : undefined;
}
