import type { AndroidNotificationManager, NotificationChannel } from '../../androidSystem';

export class SimulatedChannel implements NotificationChannel {
  constructor(
    private readonly id: string,
    private readonly name: string,
    private readonly importance: number,
  ) {}

  getId = (): string => this.id;
  getName = (): string => this.name;
  getImportance = (): number => this.importance;
}

export function createNotificationManager(): AndroidNotificationManager {
  const channels = new Map<string, NotificationChannel>();
  return {
    getNotificationChannel: (id) => channels.get(id) ?? null,
    createNotificationChannel: (channel) => void channels.set(channel.getId(), channel),
  };
}
