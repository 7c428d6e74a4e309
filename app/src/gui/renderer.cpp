#include "gui/renderer.h"

#include "gui/inside.h"

#include <GL/gl.h>
#include <GL/glext.h>
#include <GLFW/glfw3.h>

#include <backends/imgui_impl_opengl3.h>
#include <cstring>
#include <span>
#include <utility>

namespace tendora {

Renderer::Renderer(Context& context) : m_context(context)
{
    ImGui::SetCurrentContext(context.inside().toolkit);
    // Left to itself, the toolkit uploads the letters in four colours: at scale 2, some 50 MB that take longer than
    // all the rest. So it prepares itself with none of ours.
    ImFontAtlas none;
    ImFontAtlas* const ours = std::exchange(ImGui::GetIO().Fonts, &none);
    ImGui_ImplOpenGL3_Init("#version 150");
    ImGui_ImplOpenGL3_CreateDeviceObjects();
    ImGui_ImplOpenGL3_DestroyFontsTexture();
    ImGui::GetIO().Fonts = ours;
    upload_letters();
}

Renderer::~Renderer()
{
    ImGui::SetCurrentContext(m_context.inside().toolkit);
    glDeleteTextures(1, &m_letters);
    ImGui_ImplOpenGL3_Shutdown();
}

/// White, as opaque as the letters' one colour says.
void Renderer::upload_letters()
{
    constexpr GLint white[] = {GL_ONE, GL_ONE, GL_ONE, GL_RED};
    ImFontAtlas& atlas = *ImGui::GetIO().Fonts;
    unsigned char* pixels = nullptr;
    int width = 0;
    int height = 0;
    atlas.GetTexDataAsAlpha8(&pixels, &width, &height);
    glGenTextures(1, &m_letters);
    glBindTexture(GL_TEXTURE_2D, m_letters);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_RGBA, white);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, width, height, 0, GL_RED, GL_UNSIGNED_BYTE, pixels);
    atlas.SetTexID(reinterpret_cast<ImTextureID>(std::uintptr_t{m_letters}));
    atlas.ClearTexData();
}

void Renderer::show(int width, int height)
{
    ImGui::SetCurrentContext(m_context.inside().toolkit);
    const auto part = [](std::uint8_t value) { return static_cast<float>(value) / 255; };
    glViewport(0, 0, width, height);
    glClearColor(part(color::panel.r), part(color::panel.g), part(color::panel.b), 1);
    glClear(GL_COLOR_BUFFER_BIT);
    ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
}

std::uint64_t Renderer::fingerprint() const
{
    ImGui::SetCurrentContext(m_context.inside().toolkit);
    const ImDrawData& data = *ImGui::GetDrawData();
    std::uint64_t sum = 14695981039346656037u;
    const auto add = [&](const auto& buffer) {
        const auto bytes = std::as_bytes(std::span(buffer.Data, static_cast<std::size_t>(buffer.Size)));
        std::uint64_t word = 0;
        for (std::size_t i = 0; i + sizeof word <= bytes.size(); i += sizeof word) {
            std::memcpy(&word, bytes.data() + i, sizeof word);
            sum = (sum ^ word) * 1099511628211u;
            sum ^= sum >> 29;
        }
    };
    for (int i = 0; i < data.CmdListsCount; ++i) {
        add(data.CmdLists[i]->VtxBuffer);
        add(data.CmdLists[i]->IdxBuffer);
        for (const ImDrawCmd& command : data.CmdLists[i]->CmdBuffer)
            sum =
                (sum ^ static_cast<std::uint64_t>(command.ClipRect.y * 4096 + command.ClipRect.w)) * 1099511628211u;
    }
    return sum;
}

void Renderer::set_fonts(Fonts& fonts)
{
    ImGui::SetCurrentContext(m_context.inside().toolkit);
    glDeleteTextures(1, &m_letters);
    m_context.inside().fonts = &fonts;
    ImGui::GetIO().Fonts = &fonts.atlas();
    upload_letters();
}

bool start_glfw(std::string& problem)
{
    static const bool started = glfwInit() == GLFW_TRUE;
    if (started)
        return true;
    const char* description = nullptr;
    glfwGetError(&description);
    problem = description ? description : "";
    return false;
}

void ask_for_opengl()
{
    glfwDefaultWindowHints();
    glfwWindowHint(GLFW_CONTEXT_VERSION_MAJOR, 3);
    glfwWindowHint(GLFW_CONTEXT_VERSION_MINOR, 2);
    glfwWindowHint(GLFW_OPENGL_PROFILE, GLFW_OPENGL_CORE_PROFILE);
}

} // namespace tendora
