import { defineLocation } from '@/platform/navigation/location'

export const chatsLocation = defineLocation('/chats')
export const chatLocation = defineLocation('/chats/:id')
