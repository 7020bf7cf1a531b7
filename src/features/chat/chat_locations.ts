import { defineLocation } from '@/platform/navigation/location'

export const chatsLocation = defineLocation('/chats')
export const chatLocation = defineLocation('/chats/:id')
/** The photo of a message, by the ids of its conversation and its own. */
export const chatPhotoLocation = defineLocation('/chats/:id/photos/:messageId')
