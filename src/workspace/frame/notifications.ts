export interface UserNotification {
  id: string;
  /** 0 a message from a person, 1 a reminder, 2 the result of a task. */
  type: 0 | 1 | 2;
  /** Who it is about; may be empty. */
  target: string;
  description: string;
  date: string;
  readed: boolean;
  status?: string;
}

/** Shown until a server delivers notifications. */
export const SAMPLE_NOTIFICATIONS: UserNotification[] = [
  {
    id: '1',
    type: 0,
    target: '김모델',
    description: 'You have a new message.',
    date: '2023-09-01',
    readed: false,
  },
  {
    id: '2',
    type: 1,
    target: '',
    description: 'Event Reminder: Meeting at 3 PM.',
    date: '2023-09-02',
    readed: false,
  },
  {
    id: '3',
    type: 2,
    target: '',
    description: 'Your task has been marked as complete.',
    date: '2023-09-03',
    readed: true,
    status: 'succeed',
  },
];
