import { Bluetooth, Cpu, type LucideIcon, Printer, Usb, Wifi } from 'lucide-react';

const icons: Readonly<Record<string, LucideIcon>> = { network: Wifi, bluetooth: Bluetooth, usb: Usb, sunmi: Cpu };

/** How a printer is connected. */
export function TypeIcon({ type }: { type: string }) {
  const Icon = (Object.hasOwn(icons, type) && icons[type]) || Printer;
  return <Icon />;
}
