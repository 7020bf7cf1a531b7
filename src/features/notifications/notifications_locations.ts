import { defineLocation } from '@/platform/navigation/location'

export const notificationsLocation = defineLocation('/notifications')
